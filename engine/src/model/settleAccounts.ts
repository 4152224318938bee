/*
 * Repairs one stored account at a time where its owner, its lump sum election or its annuity
 * purchase cannot stand. `settleAccount` tries four rules in turn, and each returns null to pass
 * the account on, or a changed copy with a record of what was done. The rules also read the other
 * accounts, to find out whether a target or funding account exists, is inherited and belongs to
 * the right person. The accounts arrive as unknown values, so each member is tested before it is
 * used, and the input itself is never changed.
 */
import {
  ANNUITY_MAX_START_AGE,
  latestNonQlacQualifiedAnnuityStartAge,
  latestQlacAnnuityStartAge,
} from './guaranteedIncome.ts';
import { dobMonth, dobYear } from './household.ts';
import { isPlainRecord, type JsonRecord, stringField } from './jsonValues.ts';
import {
  accountIdentity,
  effectiveOwnerId,
  findAccount,
  type PlanPeople,
} from './nameAccountPeople.ts';
import type { PlanRepair } from './planRepairs.ts';

/**
 * Where no rule applied, `account` is the very value that was passed in and `repairs` is empty.
 */
export interface SettledAccount {
  readonly account: unknown;
  readonly repairs: readonly PlanRepair[];
}

/**
 * Withdraws or redirects what a household cannot do with an account. The first rule that applies
 * ends the account's repair.
 */
export function settleAccount(
  account: unknown,
  accounts: readonly unknown[],
  people: PlanPeople,
): SettledAccount {
  const unchanged = { account, repairs: [] };
  if (!isPlainRecord(account)) return unchanged;
  // The order matters for annuities, the one type that two of these rules handle. A late annuity
  // loses its purchase, and then there is no premium left to move.
  for (const rule of [backFillOwner, settleLumpSum, standDownLateAnnuity, settleInheritedPremium]) {
    const settled = rule(account, accounts, people);
    if (settled !== null) return settled;
  }
  return unchanged;
}

/** Null where the rule does not apply. */
type AccountRule = (
  account: JsonRecord,
  accounts: readonly unknown[],
  people: PlanPeople,
) => SettledAccount | null;

/**
 * Typed as a set of unknown values so that an unchecked `type` can be looked up without a cast.
 */
const INDIVIDUALLY_OWNED: ReadonlySet<unknown> = new Set(['traditional', 'roth', 'hsa']);

const backFillOwner: AccountRule = (account, _accounts, { firstPersonId }) => {
  // A missing owner is no joint one: only the user can say whose account it is.
  if (!INDIVIDUALLY_OWNED.has(account['type']) || account['ownerPersonId'] !== null) return null;
  return {
    account: { ...account, ownerPersonId: firstPersonId },
    repairs: [
      {
        kind: 'accountOwnerBackFilled',
        ...accountIdentity(account),
        ownerPersonId: firstPersonId,
      },
    ],
  };
};

/** A lump sum rolls over only into a traditional account of the person who earned the pension. */
const settleLumpSum: AccountRule = (account, accounts, { firstPersonId }) => {
  // `pension` is a copy of the account without the election, used wherever the election is
  // dropped.
  const { lumpSumElection: election, ...pension } = account;
  if (account['type'] !== 'pension' || election === undefined || election === null) return null;
  // An election that is no object has no target, so it ends below as unavailable, with the target
  // id null.
  const targetId = isPlainRecord(election) ? election['rolloverAccountId'] : undefined;
  const target = findAccount(accounts, targetId);
  const targetName = target === undefined ? null : stringField(target, 'name');
  const ownerPersonId = account['ownerPersonId'];
  const identity = accountIdentity(account);
  // Passes only for a target that is traditional, not inherited, and whose id no other such
  // account has.
  if (typeof targetId === 'string' && ownedTraditionalIds(accounts).includes(targetId)) {
    const targetOwnerId = target && effectiveOwnerId(target, firstPersonId);
    // Without an owner on the pension there is nothing to compare, so the election stays. If the
    // pension belongs to `ann` and the target to `bob`, it is dropped.
    if (typeof ownerPersonId !== 'string' || targetOwnerId === ownerPersonId) return null;
    return {
      account: pension,
      repairs: [
        {
          kind: 'lumpSumElectionDroppedSpouseTarget',
          ...identity,
          targetAccountId: targetId,
          targetAccountName: targetName ?? '',
          ownerPersonId,
          targetOwnerPersonId: String(targetOwnerId),
        },
      ],
    };
  }
  // Tells the two remaining reasons apart. A target that is absent, of another type or not unique
  // by its id counts as unavailable.
  const isInherited = typeof targetId === 'string' && inheritedIds(accounts).has(targetId);
  return {
    account: pension,
    repairs: [
      isInherited
        ? {
            kind: 'lumpSumElectionDroppedInheritedTarget',
            ...identity,
            targetAccountId: targetId,
            targetAccountName: targetName ?? '',
          }
        : {
            kind: 'lumpSumElectionDroppedTargetUnavailable',
            ...identity,
            targetAccountId: typeof targetId === 'string' ? targetId : null,
            targetAccountName: targetName,
          },
    ],
  };
};

/** A qualified annuity must start paying in time; one that does not is not bought. */
const standDownLateAnnuity: AccountRule = (account, _accounts, { dobById }) => {
  const purchase = qualifiedPurchaseOf(account);
  const { startAge, ownerPersonId } = account;
  // A null or absent owner becomes the text `null` or `undefined`, which normally matches no
  // person, so the rule does not apply.
  const dob = dobById.get(String(ownerPersonId));
  if (purchase === null || dob === undefined || typeof startAge !== 'number') return null;
  const { year, qlac } = purchase;
  const birthYear = dobYear(dob);
  const birthMonth = dobMonth(dob);
  // One test covers both numbers, as the sum is NaN if either of them is.
  if (typeof year !== 'number' || !Number.isFinite(birthYear + birthMonth)) return null;
  const latestQlac = latestQlacAnnuityStartAge(birthMonth);
  const latestPlain = latestNonQlacQualifiedAnnuityStartAge(birthYear, year);
  // The second value is the limit that would hold if the annuity's `qlac` choice were reversed.
  // Suppose the limits were 85 with it and 73 without: a start at 80 passes with it, and is
  // refused without it, reporting 73 as permitted and 85 if toggled.
  const [permitted, ifToggled] =
    qlac === true ? [latestQlac, latestPlain] : [latestPlain, latestQlac];
  // A start exactly at the limit is still in time.
  if (startAge <= permitted) return null;
  return {
    account: withoutPurchase(account),
    repairs: [
      {
        kind: qlac === true ? 'qlacPurchaseStoodDown' : 'deferredAnnuityPurchaseStoodDown',
        ...accountIdentity(account),
        startAge,
        latestPermittedStartAge: permitted,
        latestPermittedStartAgeIfToggled: Math.min(ifToggled, ANNUITY_MAX_START_AGE),
      },
    ],
  };
};

/** Inherited dollars stay inherited: the premium moves to an account of the annuitant's own. */
const settleInheritedPremium: AccountRule = (account, accounts, { firstPersonId }) => {
  const purchase = qualifiedPurchaseOf(account);
  const fromAccountId = purchase?.['fundingAccountId'];
  if (purchase === null || typeof fromAccountId !== 'string') return null;
  if (!inheritedIds(accounts).has(fromAccountId)) return null;
  const nameOf = (id: string) => stringField(findAccount(accounts, id) ?? {}, 'name');
  const from = {
    ...accountIdentity(account),
    fromAccountId,
    fromAccountName: nameOf(fromAccountId),
  };
  // Takes the first match in the order of the accounts. The annuity's own id is ruled out because
  // a traditional account could carry the same one, and the id would then not tell them apart.
  const toAccountId = ownedTraditionalIds(accounts).find((id) => {
    const candidate = findAccount(accounts, id);
    return (
      id !== account['id'] &&
      candidate !== undefined &&
      effectiveOwnerId(candidate, firstPersonId) === account['ownerPersonId']
    );
  });
  // With no account of the annuitant's own to pay from, the purchase is dropped instead of being
  // left on inherited money.
  if (toAccountId === undefined) {
    return {
      account: withoutPurchase(account),
      repairs: [{ kind: 'annuityPurchaseStoodDown', ...from }],
    };
  }
  // Only the funding account changes; the other terms of the purchase are copied as they are.
  return {
    account: { ...account, purchase: { ...purchase, fundingAccountId: toAccountId } },
    repairs: [
      {
        kind: 'annuityPremiumRetargeted',
        ...from,
        toAccountId,
        toAccountName: nameOf(toAccountId),
      },
    ],
  };
};

/**
 * Null both for accounts that are no annuity and for purchases that are not qualified, so the two
 * annuity rules leave those alone.
 */
function qualifiedPurchaseOf({ type, purchase }: JsonRecord): JsonRecord | null {
  if (type !== 'annuity' || !isPlainRecord(purchase)) return null;
  return purchase['taxQualification'] === 'qualified' ? purchase : null;
}

function withoutPurchase({ purchase: _, ...annuity }: JsonRecord): JsonRecord {
  // The payout goes to zero with the purchase, so that an annuity that is not bought does not keep
  // its monthly amount.
  return { ...annuity, monthlyAmount: 0 };
}

/** Ids that stand for one account each: no money can be sent to one that two accounts carry. */
function ownedTraditionalIds(accounts: readonly unknown[]): string[] {
  // The mere presence of `inherited` decides, whatever its value, here and in `inheritedIds`, so
  // an account falls into just one of the two groups.
  const ids = traditionalAccounts(accounts)
    .filter((account) => !Object.hasOwn(account, 'inherited'))
    .map(({ id }) => id)
    .filter((id) => typeof id === 'string');
  // An id is unique if its first and last positions agree. Of `a`, `b`, `a` only `b` is kept,
  // since `a` is found at 0 and at 2.
  return ids.filter((id) => ids.indexOf(id) === ids.lastIndexOf(id));
}

function inheritedIds(accounts: readonly unknown[]): ReadonlySet<unknown> {
  return new Set(
    traditionalAccounts(accounts)
      .filter((account) => Object.hasOwn(account, 'inherited'))
      .map(({ id }) => id),
  );
}

/**
 * Entries that are no plain records are skipped, so a malformed neighbour does not stop the repair
 * of an account.
 */
function traditionalAccounts(accounts: readonly unknown[]): JsonRecord[] {
  return accounts.filter(isPlainRecord).filter(({ type }) => type === 'traditional');
}
