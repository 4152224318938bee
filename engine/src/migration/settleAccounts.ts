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
 * Withdraws or redirects what the household cannot do with an account. Null where the account can
 * stay as it is. The first rule that applies is the only one.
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

/** A missing owner is no joint one: only the user can say whose account it is. */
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

/** A lump sum rolls over only into a traditional account of the person who earned the pension. */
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

/** A qualified annuity must start paying in time; one that does not is not bought. */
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

/** Inherited dollars stay inherited: the premium moves to an account of the annuitant's own. */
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

/** Ids that stand for one account each: no money can be sent to one that two accounts share. */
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
