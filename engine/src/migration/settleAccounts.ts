import { isPlainRecord, type JsonRecord, stringField } from '../foundation/jsonValues.ts';
import {
  ANNUITY_MAX_START_AGE,
  latestNonQlacQualifiedAnnuityStartAge,
  latestQlacAnnuityStartAge,
} from '../model/guaranteedIncome.ts';
import { dobMonth, dobYear } from '../model/household.ts';
import type { PlanRepair } from './planRepairs.ts';
import {
  type AccountChange,
  accountIdentity,
  accountWithId,
  effectiveOwnerId,
} from './storedAccounts.ts';
import type { StoredPeople } from './storedPeople.ts';

/**
 * Repairs a lump sum or an annuity purchase that the household cannot carry out, and names the
 * owner of an account that cannot be joint. Null if the account stays as it is. Only the first rule
 * that applies changes the account.
 */
export function settleAccount(
  account: JsonRecord,
  accounts: readonly unknown[],
  people: StoredPeople,
): AccountChange | null {
  switch (account['type']) {
    case 'traditional':
    case 'roth':
    case 'hsa':
      return backFillOwner(account, people);
    case 'pension':
      return settleLumpSum(account, accounts, people);
    case 'annuity':
      return settlePurchase(account, accounts, people);
    default:
      return null;
  }
}

/**
 * Gives an account that was stored as joint, with null as its owner, to the first person. If
 * `ownerPersonId` is missing, the account was not joint, and only the user can say whose it is.
 */
function backFillOwner(account: JsonRecord, { firstPersonId }: StoredPeople): AccountChange | null {
  if (account['ownerPersonId'] !== null) return null;
  return {
    account: { ...account, ownerPersonId: firstPersonId },
    repair: {
      kind: 'accountOwnerBackFilled',
      ...accountIdentity(account),
      ownerPersonId: firstPersonId,
    },
  };
}

/**
 * Drops the election of a lump sum, unless it rolls over into a traditional account that belongs to
 * the person who earned the pension and is not inherited.
 */
function settleLumpSum(
  pension: JsonRecord,
  accounts: readonly unknown[],
  { firstPersonId }: StoredPeople,
): AccountChange | null {
  const { lumpSumElection: election, ...withoutElection } = pension;
  if (election === undefined || election === null) return null;
  const drop = (repair: PlanRepair) => ({ account: withoutElection, repair });
  const identity = accountIdentity(pension);

  const rolloverId = isPlainRecord(election) ? election['rolloverAccountId'] : null;
  const targetAccountId = typeof rolloverId === 'string' ? rolloverId : null;
  const target = accountWithId(accounts, targetAccountId);
  if (targetAccountId === null || target === undefined) {
    return drop({
      kind: 'lumpSumElectionDroppedTargetUnavailable',
      ...identity,
      targetAccountId,
      targetAccountName: null,
    });
  }
  const targetAccountName = stringField(target, 'name');
  const named = { ...identity, targetAccountId, targetAccountName };
  if (!ownedTraditionalIds(accounts).includes(targetAccountId)) {
    const isInherited = isInheritedId(accounts, targetAccountId);
    return drop({
      kind: isInherited
        ? 'lumpSumElectionDroppedInheritedTarget'
        : 'lumpSumElectionDroppedTargetUnavailable',
      ...named,
    });
  }
  const { ownerPersonId } = pension;
  const targetOwnerPersonId = effectiveOwnerId(target, firstPersonId);
  if (typeof ownerPersonId !== 'string' || targetOwnerPersonId === ownerPersonId) return null;
  return drop({
    kind: 'lumpSumElectionDroppedSpouseTarget',
    ...named,
    ownerPersonId,
    targetOwnerPersonId,
  });
}

function settlePurchase(
  annuity: JsonRecord,
  accounts: readonly unknown[],
  people: StoredPeople,
): AccountChange | null {
  const { purchase } = annuity;
  if (!isPlainRecord(purchase) || purchase['taxQualification'] !== 'qualified') return null;
  return (
    standDownLateStart(annuity, purchase, people) ??
    settleInheritedPremium(annuity, purchase, accounts, people)
  );
}

/** Drops the purchase of a qualified annuity that would start to pay too late. */
function standDownLateStart(
  annuity: JsonRecord,
  { year, qlac }: JsonRecord,
  { dobById }: StoredPeople,
): AccountChange | null {
  const { startAge } = annuity;
  const dob = dobById.get(stringField(annuity, 'ownerPersonId'));
  if (typeof startAge !== 'number' || typeof year !== 'number' || dob === undefined) return null;
  const birthYear = dobYear(dob);
  const birthMonth = dobMonth(dob);
  if (!Number.isFinite(birthYear) || !Number.isFinite(birthMonth)) return null;
  const isQlac = qlac === true;
  const latestQlac = latestQlacAnnuityStartAge(birthMonth);
  const latestPlain = latestNonQlacQualifiedAnnuityStartAge(birthYear, year);
  const latestPermitted = isQlac ? latestQlac : latestPlain;
  if (startAge <= latestPermitted) return null;
  const latestIfToggled = isQlac ? latestPlain : latestQlac;
  return {
    account: withoutPurchase(annuity),
    repair: {
      kind: isQlac ? 'qlacPurchaseStoodDown' : 'deferredAnnuityPurchaseStoodDown',
      ...accountIdentity(annuity),
      startAge,
      latestPermittedStartAge: latestPermitted,
      latestPermittedStartAgeIfToggled: Math.min(latestIfToggled, ANNUITY_MAX_START_AGE),
    },
  };
}

/**
 * If an inherited account was to pay for an annuity, takes the premium from a traditional account
 * of the annuitant's own instead. If there is none, drops the purchase.
 */
function settleInheritedPremium(
  annuity: JsonRecord,
  purchase: JsonRecord,
  accounts: readonly unknown[],
  { firstPersonId }: StoredPeople,
): AccountChange | null {
  const fromAccountId = stringField(purchase, 'fundingAccountId');
  if (!isInheritedId(accounts, fromAccountId)) return null;
  const nameOf = (id: string) => stringField(accountWithId(accounts, id) ?? {}, 'name');
  const from = {
    ...accountIdentity(annuity),
    fromAccountId,
    fromAccountName: nameOf(fromAccountId),
  };
  const toAccountId = ownedTraditionalIds(accounts).find(
    (id) =>
      id !== annuity['id'] &&
      effectiveOwnerId(accountWithId(accounts, id) ?? {}, firstPersonId) ===
        annuity['ownerPersonId'],
  );
  if (toAccountId === undefined) {
    return {
      account: withoutPurchase(annuity),
      repair: { kind: 'annuityPurchaseStoodDown', ...from },
    };
  }
  return {
    account: { ...annuity, purchase: { ...purchase, fundingAccountId: toAccountId } },
    repair: {
      kind: 'annuityPremiumRetargeted',
      ...from,
      toAccountId,
      toAccountName: nameOf(toAccountId),
    },
  };
}

function withoutPurchase({ purchase: _, ...annuity }: JsonRecord): JsonRecord {
  return { ...annuity, monthlyAmount: 0 };
}

/**
 * The ids of traditional accounts that are not inherited. An id that two of them share is left out,
 * because a valid plan cannot send money to it.
 */
function ownedTraditionalIds(accounts: readonly unknown[]): string[] {
  const ids = traditionalAccounts(accounts)
    .filter((account) => !Object.hasOwn(account, 'inherited'))
    .map(({ id }) => id)
    .filter((id) => typeof id === 'string');
  return ids.filter((id) => ids.indexOf(id) === ids.lastIndexOf(id));
}

function isInheritedId(accounts: readonly unknown[], id: string): boolean {
  return traditionalAccounts(accounts).some(
    (account) => account['id'] === id && Object.hasOwn(account, 'inherited'),
  );
}

function traditionalAccounts(accounts: readonly unknown[]): JsonRecord[] {
  return accounts.filter(isPlainRecord).filter(({ type }) => type === 'traditional');
}
