/*
 * Joins what a plan stores for a year with what a projection knows, and gives the state tax steps
 * one set of household facts. `householdFactsForYear` looks up the stored row, lays the projected
 * facts over it, and derives ages and the count of people aged 65 from the dates of birth. A fact
 * that cannot be derived stays absent instead of becoming zero.
 */
import type { StateTaxYearHouseholdFacts } from '../model/householdYearFacts.ts';
import { ageAtYearEnd } from './ageOnDate.ts';
import type { RecipientBenefits } from './recipientSocialSecurity.ts';
import { type PlanWithStateFacts, storedStateFacts } from './storedStateFacts.ts';
import type { FederalHouseholdFacts } from './taxInput.ts';

/**
 * What the states ask about a household's year. An absent fact is unknown. Some states' steps still
 * take it for zero or no, such as Virginia's exemptions.
 */
export interface StateHouseholdFacts extends StoredFactsAsTheyAre, FederalHouseholdFacts {
  /** Who files the state return. */
  readonly claimantPersonIds?: readonly string[];
  readonly claimantDatesOfBirth?: readonly string[];
  readonly ownerStateTaxFacts?: readonly OwnerStateTaxFacts[];
  readonly recipientSocialSecurity?: readonly RecipientBenefits[];
  readonly utahCreditElection?: UtahCreditElection;
  readonly householdGrossSocialSecurity?: number;
  readonly householdGrossRailroadBenefits?: number;
  readonly federallyIncludedRailroadTier1?: number;
}

/**
 * Leaves out the year, which is only the key of the lookup, and the fields that
 * `StateHouseholdFacts` declares with types of its own.
 */
type StoredFactsAsTheyAre = Readonly<
  Omit<
    StateTaxYearHouseholdFacts,
    | 'year'
    | 'claimantDatesOfBirth'
    | 'ownerStateTaxFacts'
    | 'recipientSocialSecurity'
    | 'utahCreditElection'
  >
>;

export interface OwnerStateTaxFacts extends StoredOwnerFacts {
  readonly wages?: number;
  /** On December 31. */
  readonly recipientAgeYears?: number;
}

type StoredOwnerFacts = Readonly<
  NonNullable<StateTaxYearHouseholdFacts['ownerStateTaxFacts']>[number]
>;

export type UtahCreditElection = 'retirement' | 'socialSecurityAndMilitary' | 'auto';

/** What a projection adds to the stored facts of a year. */
export interface ProjectedHouseholdFacts {
  /** Absent: everybody in the household. */
  readonly claimantPersonIds?: readonly string[];
  /**
   * Absent: the stored dates or, without these, those of the claimants found in the household.
   */
  readonly claimantDatesOfBirth?: readonly string[];
  /**
   * Entries of people who are not claimants are dropped.
   */
  readonly ownerStateTaxFacts?: readonly Pick<OwnerStateTaxFacts, 'ownerPersonId' | 'wages'>[];
}

/** The facts that a plan stores for a year, and what follows from them and the dates of birth. */
export function householdFactsForYear(
  plan: PlanWithStateFacts,
  year: number,
  projected?: ProjectedHouseholdFacts,
): StateHouseholdFacts | undefined {
  const stored = storedStateFacts(plan).householdFacts.get(year);
  // A projection alone is enough for a result, even if the plan stores nothing for the year.
  if (stored === undefined && projected === undefined) return undefined;

  const { people } = plan.household;
  const claimantIds = projected?.claimantPersonIds ?? people.map(({ id }) => id);
  const claimants = people
    .filter(({ id }) => claimantIds.includes(id))
    .map(({ id, dob }) => ({ id, age: ageAtYearEnd(dob, year) }));

  // The year must not reach the result, and the stored election has to be translated first.
  // Without a stored row, `{ year }` leaves `asserted` empty.
  const { year: _, utahCreditElection, ...asserted } = stored ?? { year };
  // A stored count wins, even 0. Otherwise all claimants must be in the household: `claimants`
  // lacks those who are not, and a count without them would be too low.
  const age65EligibleCount =
    asserted.age65EligibleCount ??
    (claimantIds.every((id) => people.some((person) => person.id === id))
      ? countAged65(claimants.map(({ age }) => age))
      : undefined);
  // Later entries win, so projected facts replace stored ones. With a projection, the owners'
  // facts are rebuilt, one entry for each claimant in the household: stored facts first, then
  // projected wages, then id and age. Without one, the stored owners pass unchanged.
  return {
    ...asserted,
    ...projected,
    ...(projected !== undefined && {
      ownerStateTaxFacts: claimants.map(({ id, age }) => ({
        ...stored?.ownerStateTaxFacts?.find(isOwnedBy(id)),
        ...projected.ownerStateTaxFacts?.find(isOwnedBy(id)),
        ownerPersonId: id,
        ...(age !== undefined && { recipientAgeYears: age }),
      })),
      claimantDatesOfBirth:
        projected.claimantDatesOfBirth ??
        asserted.claimantDatesOfBirth ??
        claimantIds.flatMap((claimant) => people.find(({ id }) => id === claimant)?.dob ?? []),
    }),
    ...(age65EligibleCount !== undefined && { age65EligibleCount }),
    ...(utahCreditElection !== undefined && {
      utahCreditElection: UTAH_CREDIT_ELECTIONS[utahCreditElection],
    }),
  };
}

/**
 * One unknown age makes the whole count unknown. An empty list counts 0.
 */
function countAged65(ages: readonly (number | undefined)[]): number | undefined {
  return ages.every((age) => age !== undefined)
    ? ages.filter((age) => age >= 65).length
    : undefined;
}

function isOwnedBy(personId: string): (owner: { readonly ownerPersonId: string }) => boolean {
  return ({ ownerPersonId }) => ownerPersonId === personId;
}

/**
 * Keyed by the stored values, so a new one does not compile until it has an entry here.
 */
const UTAH_CREDIT_ELECTIONS: Record<
  NonNullable<StateTaxYearHouseholdFacts['utahCreditElection']>,
  UtahCreditElection
> = {
  retirement: 'retirement',
  military: 'socialSecurityAndMilitary',
  socialSecurityAndMilitary: 'socialSecurityAndMilitary',
  larger: 'auto',
  auto: 'auto',
};
