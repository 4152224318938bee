/*
 * Goes through the accounts by type and returns each one with the repairs that explain its change.
 * Pensions and annuities get an owner, annuities are then checked for an annuitant who is alive in
 * the purchase year, and the other types may get a person for their contribution schedule. Lookups
 * of funding accounts use the stored list and not the results so far, so the order of accounts
 * does not matter.
 */
import { isPlainRecord, type JsonRecord, stringField } from './jsonValues.ts';
import type { PlanRepair } from './planRepairs.ts';

/** The people of a stored plan, as far as it can be read. */
export interface PlanPeople {
  readonly personIds: readonly string[];
  /**
   * The owner of last resort wherever an account names nobody.
   */
  readonly firstPersonId: string;
  readonly twoPeople: boolean;
  readonly dobById: ReadonlyMap<string, string>;
  /**
   * A person without an entry counts as alive in every year.
   */
  readonly lastYearAliveById: ReadonlyMap<string, number>;
}

export interface NamedAccounts {
  readonly accounts: readonly unknown[];
  readonly repairs: readonly PlanRepair[];
  /**
   * When false, accounts is the very list that was passed in.
   */
  readonly changed: boolean;
}

interface NamedAccount {
  /** Null where the account has to go. */
  readonly account: unknown;
  readonly repairs: readonly PlanRepair[];
}

/**
 * Names the people whom accounts once left open, when they followed whoever was listed first, and
 * settles who owns an annuity that an IRA or 401(k) pays for.
 */
export function nameAccountPeople(accounts: readonly unknown[], people: PlanPeople): NamedAccounts {
  const named = accounts.map((account): NamedAccount => {
    if (!isPlainRecord(account)) return { account, repairs: [] };
    switch (account['type']) {
      case 'pension':
        return nameGuaranteedIncomeOwner(account, accounts, people);
      case 'annuity':
        return nameAnnuitant(account, accounts, people);
      default:
        return nameJointSchedulePerson(account, people);
    }
  });
  const repairs = named.flatMap((result) => result.repairs);
  // Repairs are the only sign of a change. A branch that altered an account without reporting a
  // repair would have its change thrown away here if no other account had one.
  if (repairs.length === 0) return { accounts, repairs, changed: false };
  const kept = named.flatMap(({ account }) => (account === null ? [] : [account]));
  return { accounts: kept, repairs, changed: true };
}

/** Whose traditional account it is: one that nobody is named for belongs to the first person. */
export function effectiveOwnerId(account: JsonRecord, firstPersonId: string): unknown {
  // Only null falls back to the first person. A missing owner stays undefined, and fundingOwnerOf
  // then finds no owner.
  return account['ownerPersonId'] === null ? firstPersonId : account['ownerPersonId'];
}

export function findAccount(accounts: readonly unknown[], id: unknown): JsonRecord | undefined {
  // Without this test, a missing id would match the first account that has no id either.
  if (typeof id !== 'string') return undefined;
  return accounts.filter(isPlainRecord).find((account) => account['id'] === id);
}

export function accountIdentity(account: JsonRecord): { accountId: string; accountName: string } {
  return { accountId: stringField(account, 'id'), accountName: stringField(account, 'name') };
}

/** An annuity bought on the life of someone who has died by then would never pay. */
function nameAnnuitant(
  stored: JsonRecord,
  accounts: readonly unknown[],
  people: PlanPeople,
): NamedAccount {
  // The owner has to be settled first, because that person is the annuitant whose life is tested
  // below. If the test finds nothing wrong, this result stands with its own repairs.
  const resolved = nameGuaranteedIncomeOwner(stored, accounts, people);
  const purchaseYear = purchaseYearOf(stored);
  const annuitantId = resolved.account['ownerPersonId'];
  if (purchaseYear === null || typeof annuitantId !== 'string') return resolved;
  if (!people.personIds.includes(annuitantId)) return resolved;
  if (isAlive(annuitantId, purchaseYear, people)) return resolved;

  const identity = accountIdentity(stored);
  // The person has just failed isAlive, so the map has a year for them; the fallback only
  // satisfies the type.
  const lastYearAlive = people.lastYearAliveById.get(annuitantId) ?? Number.POSITIVE_INFINITY;
  const livingId = otherLivingPerson(annuitantId, purchaseYear, people);
  // Nobody is left on whose life the annuity could be bought, so the account goes and the repair
  // keeps what is needed to tell the user about it.
  if (livingId === null) {
    const fundingId = purchaseOf(stored)?.['fundingAccountId'];
    const funding = findAccount(accounts, fundingId);
    return {
      account: null,
      repairs: [
        {
          kind: 'annuityPurchaseDropped',
          ...identity,
          annuitantPersonId: annuitantId,
          annuitantLastYearAlive: lastYearAlive,
          purchaseYear,
          fundingAccountId: typeof fundingId === 'string' ? fundingId : '',
          fundingAccountName: funding === undefined ? null : stringField(funding, 'name'),
        },
      ],
    };
  }
  // Starts from the stored account and not from the resolved one, so that a single repair
  // describes the step from the stored owner to the living person.
  const account = { ...stored, ownerPersonId: livingId };
  // Reached only without a usable funding owner, when the first person was filled in but has died.
  // With a last year of 2030 and a purchase in 2032, the other person is named if alive then.
  if (isOwnerOpen(stored)) {
    return {
      account,
      repairs: [
        {
          kind: 'guaranteedIncomeOwnerBackFilled',
          ...identity,
          accountType: 'annuity',
          ownerPersonId: livingId,
          basis: 'livingPerson',
          purchaseYear,
          movesFigures: true,
        },
      ],
    };
  }
  // The annuitant is still the stored owner here: nameGuaranteedIncomeOwner replaces a named owner
  // only by someone alive in the purchase year, and that case has already returned.
  return {
    account,
    repairs: [
      {
        kind: 'annuityOwnerNamedLivingPerson',
        ...identity,
        fromOwnerPersonId: annuitantId,
        toOwnerPersonId: livingId,
        purchaseYear,
        fromOwnerLastYearAlive: lastYearAlive,
      },
    ],
  };
}

function nameGuaranteedIncomeOwner(
  account: JsonRecord,
  accounts: readonly unknown[],
  people: PlanPeople,
): { readonly account: JsonRecord; readonly repairs: readonly PlanRepair[] } {
  const { firstPersonId } = people;
  const identity = accountIdentity(account);
  const purchaseYear = purchaseYearOf(account);
  const funding = fundingOwnerOf(account, accounts, people);
  // The funding owner if alive at the purchase, else the other person if alive. It is undefined
  // where no funding owner is known and null where nobody is living.
  const purchaser =
    funding === null || isAlive(funding.ownerId, purchaseYear, people)
      ? funding?.ownerId
      : otherLivingPerson(funding.ownerId, purchaseYear, people);

  if (isOwnerOpen(account)) {
    // If neither person is alive, the funding owner is still filled in here; nameAnnuitant then
    // drops the annuity.
    const ownerPersonId = purchaser ?? funding?.ownerId ?? firstPersonId;
    // Has meaning only with a funding owner; without one, the repair below gives firstPerson as
    // its basis.
    const fundingBasis =
      ownerPersonId === funding?.ownerId ? 'fundingAccountOwner' : 'survivingSpouse';
    return {
      account: { ...account, ownerPersonId },
      repairs: [
        {
          kind: 'guaranteedIncomeOwnerBackFilled',
          ...identity,
          accountType: account['type'] === 'pension' ? 'pension' : 'annuity',
          ownerPersonId,
          basis: funding === null ? 'firstPerson' : fundingBasis,
          movesFigures: ownerPersonId !== firstPersonId,
        },
      ],
    };
  }

  const ownerId = account['ownerPersonId'];
  // A named owner of a pension is kept here, since only annuities can have a funding owner. The
  // same holds where nobody living could be the purchaser.
  if (funding === null || typeof purchaser !== 'string') return { account, repairs: [] };
  if (typeof ownerId !== 'string' || ownerId === purchaser) return { account, repairs: [] };
  const change = {
    ...identity,
    fromOwnerPersonId: ownerId,
    toOwnerPersonId: purchaser,
    fundingAccountId: funding.accountId,
    fundingAccountName: funding.accountName,
  };
  // Without a purchase year the funding owner counts as alive and is the purchaser, so the test
  // for null merely lets the second kind carry a year as a number.
  return {
    account: { ...account, ownerPersonId: purchaser },
    repairs: [
      purchaser === funding.ownerId || purchaseYear === null
        ? { kind: 'annuityOwnerMatchedToFundingAccount', ...change }
        : { kind: 'annuityOwnerNamedSurvivingSpouse', ...change, purchaseYear },
    ],
  };
}

/** The owner of the traditional account that pays a qualified purchase. */
function fundingOwnerOf(
  annuity: JsonRecord,
  accounts: readonly unknown[],
  { personIds, firstPersonId }: PlanPeople,
): { readonly ownerId: string; readonly accountId: string; readonly accountName: string } | null {
  const purchase = purchaseOf(annuity);
  // Pensions share the caller but stop here, even if they hold a purchase record.
  if (annuity['type'] !== 'annuity' || purchase?.['taxQualification'] !== 'qualified') return null;
  const funding = findAccount(accounts, purchase['fundingAccountId']);
  if (funding?.['type'] !== 'traditional') return null;
  const ownerId = effectiveOwnerId(funding, firstPersonId);
  if (typeof ownerId !== 'string' || !personIds.includes(ownerId)) return null;
  return { ownerId, ...accountIdentity(funding) };
}

const JOINTLY_OWNABLE: ReadonlySet<unknown> = new Set(['cash', 'taxable', 'equityComp']);

function nameJointSchedulePerson(
  account: JsonRecord,
  { twoPeople, firstPersonId }: PlanPeople,
): NamedAccount {
  const schedule = account['contributionSchedule'];
  // Only an owner stored as null qualifies, not a missing one. An account that already has the
  // member is left alone whatever its value, so a second run changes nothing.
  if (
    !twoPeople ||
    !JOINTLY_OWNABLE.has(account['type']) ||
    account['ownerPersonId'] !== null ||
    !Array.isArray(schedule) ||
    schedule.length === 0 ||
    Object.hasOwn(account, 'contributionScheduleAgeOf')
  ) {
    return { account, repairs: [] };
  }
  return {
    account: { ...account, contributionScheduleAgeOf: firstPersonId },
    repairs: [
      {
        kind: 'contributionSchedulePersonNamed',
        ...accountIdentity(account),
        personId: firstPersonId,
      },
    ],
  };
}

function purchaseOf(account: JsonRecord): JsonRecord | null {
  return isPlainRecord(account['purchase']) ? account['purchase'] : null;
}

function purchaseYearOf(account: JsonRecord): number | null {
  const year = purchaseOf(account)?.['year'];
  return typeof year === 'number' ? year : null;
}

/** Null or missing: earlier versions followed the first person then. */
function isOwnerOpen(account: JsonRecord): boolean {
  return account['ownerPersonId'] === null || account['ownerPersonId'] === undefined;
}

/**
 * The last year itself counts as alive: with 2030, a purchase in 2030 passes and one in 2031 does
 * not. Without a year there is nothing to test and the answer is true.
 */
function isAlive(
  personId: string,
  year: number | null,
  { lastYearAliveById }: PlanPeople,
): boolean {
  const lastYearAlive = lastYearAliveById.get(personId) ?? Number.POSITIVE_INFINITY;
  return year === null || lastYearAlive >= year;
}

function otherLivingPerson(
  personId: string,
  year: number | null,
  people: PlanPeople,
): string | null {
  // In a plan for one person nobody can step in, even if the list of ids holds more than one.
  if (!people.twoPeople) return null;
  return people.personIds.find((id) => id !== personId && isAlive(id, year, people)) ?? null;
}
