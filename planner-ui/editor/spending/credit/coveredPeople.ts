import {
  canonicalPeopleOrder,
  dobMonth,
  dobYear,
  lastYearAlive,
  type Person,
  type Plan,
  stateForYear,
} from '#engine/model/plan.ts';
import { fplRegionForState } from '#engine/params/lookups.ts';
import type { CreditDraft, MonthlyPremium } from './creditDraft.ts';

/** Someone who may have marketplace coverage in the year of a draft. */
export interface InsurablePerson {
  readonly personId: string;
  readonly name: string;
  /** For how many months they can have marketplace coverage, from January on. */
  readonly months: number;
}

export function insurablePeople(draft: CreditDraft, plan: Plan): InsurablePerson[] {
  const people = peopleOnReturn(plan, draft.firstYear).map((person) => ({
    personId: person.id,
    name: person.name,
    months: monthsBeforeMedicare(person, draft.firstYear),
  }));
  const dependents = draft.dependents.map(({ personId }, index) => ({
    personId,
    name: dependentName(index),
    months: 12,
  }));
  return [...people, ...dependents].filter(({ months }) => months > 0);
}

export const dependentName = (index: number): string => `Dependent ${index + 1}`;

/**
 * The people on the tax return except dependents, as a projection lists them: the filer, then the
 * spouse.
 */
export function peopleOnReturn({ household }: Plan, year: number): Person[] {
  return canonicalPeopleOrder(household.people).filter((person) => year <= lastYearAlive(person));
}

/**
 * How many months of a year a person has no Medicare yet. It begins with the month of the 65th
 * birthday.
 */
function monthsBeforeMedicare({ dob }: Person, year: number): number {
  const age = year - dobYear(dob);
  if (age === 65) return dobMonth(dob) - 1;
  return age < 65 ? 12 : 0;
}

export function regionOf({ fplRegion, firstYear }: CreditDraft, { household }: Plan) {
  return fplRegion ?? fplRegionForState(stateForYear(household, firstYear));
}

const NO_COVERAGE: MonthlyPremium = { premium: 0, benchmark: 0 };

/** The premiums of each month in which the person can be covered. */
export function premiumsOf(
  { premiums }: CreditDraft,
  { personId, months }: InsurablePerson,
): MonthlyPremium[] {
  return Array.from({ length: months }, (_, month) => premiums[personId]?.[month] ?? NO_COVERAGE);
}
