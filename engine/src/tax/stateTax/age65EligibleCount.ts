import { ageAtYearEnd } from '../ageOnDate.ts';
import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import type { StateTaxInput, StateTaxOptions } from './stateTaxTypes.ts';

/**
 * How many of the people who file are 65 or older at the end of the year. Undefined if this is
 * unknown.
 */
export function derivedAge65EligibleCount(
  facts: StateHouseholdFacts | undefined,
  year: number,
): number | undefined {
  if (facts?.age65EligibleCount !== undefined) return facts.age65EligibleCount;
  if (facts?.claimantDatesOfBirth === undefined) return undefined;
  let count = 0;
  for (const dob of facts.claimantDatesOfBirth) {
    const age = ageAtYearEnd(dob, year);
    if (age === undefined) return undefined;
    if (age >= 65) count += 1;
  }
  return count;
}

/**
 * Like `derivedAge65EligibleCount`, but with the input's own count if the household facts do not
 * tell it.
 */
export function agedCount(
  { year, peopleAged65Plus }: StateTaxInput,
  { householdFacts }: StateTaxOptions,
): number {
  return derivedAge65EligibleCount(householdFacts, year) ?? Math.max(0, peopleAged65Plus);
}
