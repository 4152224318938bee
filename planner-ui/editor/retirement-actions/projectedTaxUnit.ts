import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import { lastYearAlive, type Person, type Plan } from '#engine/model/plan.ts';
import { filingStatusFor } from '#engine/projection/simulate/openYearFacts.ts';
import type { FilingStatus } from '#engine/tax/filingStatus.ts';

/** The people who file a tax return together. */
interface ProjectedTaxUnit {
  readonly memberPersonIds: readonly string[];
  readonly filingStatus: FilingStatus;
}

/**
 * The people who file a tax return together in a year. Null if their number does not fit the
 * household's filing status.
 */
export function projectedTaxUnit(plan: Plan, year: number): ProjectedTaxUnit | null {
  const memberPersonIds = peopleAlive(plan, year)
    .map(({ id }) => id)
    .sort(compareCodeUnits);
  const filingStatus = filingStatusFor(
    { plan, lifeAgeOf: ({ longevity }) => longevity.planningAge },
    year,
    memberPersonIds.length,
  );
  const size = filingStatus === 'marriedFilingJointly' ? 2 : 1;
  return memberPersonIds.length === size ? { memberPersonIds, filingStatus } : null;
}

export function peopleAlive({ household }: Plan, year: number): readonly Person[] {
  return household.people.filter((person) => isAlive(person, year));
}

export function isAlive(person: Person, year: number): boolean {
  return year <= lastYearAlive(person);
}
