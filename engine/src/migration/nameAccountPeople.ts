/*
 * Decides which person a stored account depends on and hands the result to `changeAccounts` as a
 * changed copy with the repair that describes it, or as null if the account stays as it is.
 * Annuities pass two stages: their owner is first matched to the account that pays, then checked
 * against the purchase year. Pensions take just the first stage, where they have no funding
 * account and fall back to the first person. The lookups read the list as it was passed in, so a
 * result does not depend on changes to earlier accounts.
 */
import { isPlainRecord, type JsonRecord, stringField } from '../foundation/jsonValues.ts';
import {
  type AccountChange,
  accountIdentity,
  accountWithId,
  type ChangedAccounts,
  changeAccounts,
  effectiveOwnerId,
} from './storedAccounts.ts';
import type { StoredPeople } from './storedPeople.ts';

/**
 * Fills in missing owners of pensions and annuities, and the person whose age the contribution
 * schedule of a joint account follows. Also changes the owner of an annuity if that person could
 * not buy it. If nobody lives until the purchase, removes the annuity.
 */
export function nameAccountPeople(
  accounts: readonly unknown[],
  people: StoredPeople,
): ChangedAccounts {
  return changeAccounts(accounts, (account) => {
    switch (account['type']) {
      case 'pension':
        return nameGuaranteedIncomeOwner(account, accounts, people);
      case 'annuity':
        return nameAnnuitant(account, accounts, people);
      default:
        return nameJointSchedulePerson(account, people);
    }
  });
}

/**
 * Settles on whose life an annuity is bought. It would never pay if that person died before the
 * purchase, so the other person takes their place. If nobody is alive then, the annuity is dropped.
 */
function nameAnnuitant(
  annuity: JsonRecord,
  accounts: readonly unknown[],
  people: StoredPeople,
): AccountChange | null {
  // Must come first: the person checked below is the one that this step settles on, which can
  // differ from the stored owner.
  const owned = nameGuaranteedIncomeOwner(annuity, accounts, people);
  const annuitantId = stringField(owned?.account ?? annuity, 'ownerPersonId');
  const purchaseYear = purchaseYearOf(annuity);
  const lastYearAlive = people.lastYearAliveById.get(annuitantId);
  // A last year alive equal to the purchase year is enough: with a purchase in 2030, a person
  // whose last year is 2030 stays and one whose last year is 2029 is replaced. Without a purchase
  // year or a known last year there is nothing to compare, so the result of the first stage
  // stands, which may be null.
  if (purchaseYear === null || lastYearAlive === undefined || lastYearAlive >= purchaseYear) {
    return owned;
  }
  const identity = accountIdentity(annuity);
  const livingId = otherLivingPerson(annuitantId, purchaseYear, people);
  if (livingId === null) {
    // The funding account is looked up again just for the message. It may be of any type here, or
    // not exist, in which case its name is null.
    const fundingAccountId = stringField(purchaseOf(annuity) ?? {}, 'fundingAccountId');
    const funding = accountWithId(accounts, fundingAccountId);
    return {
      account: null,
      repair: {
        kind: 'annuityPurchaseDropped',
        ...identity,
        annuitantPersonId: annuitantId,
        annuitantLastYearAlive: lastYearAlive,
        purchaseYear,
        fundingAccountId,
        fundingAccountName: funding === undefined ? null : stringField(funding, 'name'),
      },
    };
  }
  // Builds on the stored annuity, not on `owned`, so that one repair covers both stages. A stored
  // owner who gets here was not changed by the first stage, because a purchaser chosen there lives
  // until the purchase. `annuitantId` is then the stored owner.
  return {
    account: { ...annuity, ownerPersonId: livingId },
    repair: hasOwner(annuity)
      ? {
          kind: 'annuityOwnerNamedLivingPerson',
          ...identity,
          fromOwnerPersonId: annuitantId,
          toOwnerPersonId: livingId,
          purchaseYear,
          fromOwnerLastYearAlive: lastYearAlive,
        }
      : {
          kind: 'guaranteedIncomeOwnerBackFilled',
          ...identity,
          accountType: 'annuity',
          ownerPersonId: livingId,
          basis: 'livingPerson',
          purchaseYear,
          movesFigures: true,
        },
  };
}

/**
 * Fills in a missing owner, or replaces the owner of a qualified annuity who is not the person
 * able to buy it. Returns null if the stored owner can stay.
 */
function nameGuaranteedIncomeOwner(
  account: JsonRecord,
  accounts: readonly unknown[],
  people: StoredPeople,
): AccountChange | null {
  const funding = fundingOwnerOf(account, accounts, people);
  const purchaseYear = purchaseYearOf(account);
  // Null in two cases: no funding owner was found, or nobody lives until the purchase. The code
  // below tells them apart by `funding`.
  const purchaserId = funding && livingPurchaser(funding.ownerId, purchaseYear, people);
  const identity = accountIdentity(account);

  if (!hasOwner(account)) {
    // Tries the living purchaser, then the funding owner even if dead by then, then the first
    // person. If the funding owner dies in 2038 and the purchase is in 2040, the living spouse is
    // named with the basis `survivingSpouse`. If both have died, the funding owner is named, and
    // `nameAnnuitant` then drops the annuity.
    const ownerPersonId = purchaserId ?? funding?.ownerId ?? people.firstPersonId;
    const fundingBasis =
      ownerPersonId === funding?.ownerId ? 'fundingAccountOwner' : 'survivingSpouse';
    return {
      account: { ...account, ownerPersonId },
      repair: {
        kind: 'guaranteedIncomeOwnerBackFilled',
        ...identity,
        accountType: account['type'] === 'pension' ? 'pension' : 'annuity',
        ownerPersonId,
        basis: funding === null ? 'firstPerson' : fundingBasis,
        movesFigures: ownerPersonId !== people.firstPersonId,
      },
    };
  }

  const { ownerPersonId } = account;
  // An owner who is already stored is replaced only on the evidence of a funding account and a
  // living purchaser. If nobody is left, `nameAnnuitant` deals with the purchase.
  if (funding === null || purchaserId === null) return null;
  if (typeof ownerPersonId !== 'string' || ownerPersonId === purchaserId) return null;
  const change = {
    ...identity,
    fromOwnerPersonId: ownerPersonId,
    toOwnerPersonId: purchaserId,
    fundingAccountId: funding.accountId,
    fundingAccountName: funding.accountName,
  };
  // Without a purchase year the funding owner counts as alive and is the purchaser, so the null
  // check does not change the choice. It lets the second repair carry the year as a number.
  return {
    account: { ...account, ownerPersonId: purchaserId },
    repair:
      purchaserId === funding.ownerId || purchaseYear === null
        ? { kind: 'annuityOwnerMatchedToFundingAccount', ...change }
        : { kind: 'annuityOwnerNamedSurvivingSpouse', ...change, purchaseYear },
  };
}

/** The owner of the traditional account that pays for a qualified annuity. */
function fundingOwnerOf(
  annuity: JsonRecord,
  accounts: readonly unknown[],
  { personIds, firstPersonId }: StoredPeople,
): { readonly ownerId: string; readonly accountId: string; readonly accountName: string } | null {
  // Null for pensions, for purchases that are not qualified, for funding accounts of other types
  // and for owners who are not among the plan's people. Callers then have no funding owner to go
  // by.
  const purchase = purchaseOf(annuity);
  if (annuity['type'] !== 'annuity' || purchase?.['taxQualification'] !== 'qualified') return null;
  const funding = accountWithId(accounts, purchase['fundingAccountId']);
  if (funding?.['type'] !== 'traditional') return null;
  const ownerId = effectiveOwnerId(funding, firstPersonId);
  return personIds.includes(ownerId) ? { ownerId, ...accountIdentity(funding) } : null;
}

/**
 * Holds `unknown` so that a stored `type` can be looked up before it is known to be a string.
 */
const JOINTLY_OWNABLE: ReadonlySet<unknown> = new Set(['cash', 'taxable', 'equityComp']);

function nameJointSchedulePerson(
  account: JsonRecord,
  { twoPeople, firstPersonId }: StoredPeople,
): AccountChange | null {
  const schedule = account['contributionSchedule'];
  // Just an owner of exactly null counts as joint, not a missing one. A
  // `contributionScheduleAgeOf` that is present in any form is kept, which also makes a second run
  // find nothing to do.
  if (
    !twoPeople ||
    !JOINTLY_OWNABLE.has(account['type']) ||
    account['ownerPersonId'] !== null ||
    !Array.isArray(schedule) ||
    schedule.length === 0 ||
    Object.hasOwn(account, 'contributionScheduleAgeOf')
  ) {
    return null;
  }
  return {
    account: { ...account, contributionScheduleAgeOf: firstPersonId },
    repair: {
      kind: 'contributionSchedulePersonNamed',
      ...accountIdentity(account),
      personId: firstPersonId,
    },
  };
}

function purchaseOf({ purchase }: JsonRecord): JsonRecord | null {
  return isPlainRecord(purchase) ? purchase : null;
}

function purchaseYearOf(account: JsonRecord): number | null {
  // A year stored as text counts as no year, and the checks on who is alive then pass.
  const year = purchaseOf(account)?.['year'];
  return typeof year === 'number' ? year : null;
}

/** Whether an account names an owner. If not, earlier versions took the first person. */
function hasOwner({ ownerPersonId }: JsonRecord): boolean {
  return ownerPersonId !== null && ownerPersonId !== undefined;
}

/**
 * The owner of the account that pays for an annuity, or the other person if the owner has died
 * before the purchase. Null if nobody is left to buy it.
 */
function livingPurchaser(
  ownerId: string,
  year: number | null,
  people: StoredPeople,
): string | null {
  return isAlive(ownerId, year, people) ? ownerId : otherLivingPerson(ownerId, year, people);
}

function otherLivingPerson(
  personId: string,
  year: number | null,
  people: StoredPeople,
): string | null {
  // The second person counts only if `twoPeople` is set, whatever `personIds` holds.
  if (!people.twoPeople) return null;
  return people.personIds.find((id) => id !== personId && isAlive(id, year, people)) ?? null;
}

function isAlive(
  personId: string,
  year: number | null,
  { lastYearAliveById }: StoredPeople,
): boolean {
  // Someone without a known last year counts as alive in any year, so missing data never takes a
  // purchase away from them.
  const lastYearAlive = lastYearAliveById.get(personId) ?? Number.POSITIVE_INFINITY;
  return year === null || lastYearAlive >= year;
}
