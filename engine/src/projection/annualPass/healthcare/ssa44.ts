import { dobYear } from '../../../model/household.ts';
import type { RunFacts } from '../yearFacts.ts';

/**
 * Whether the plan lets a year's Medicare surcharges be based on the income of the year before
 * (Form SSA-44): for two years after the first death of a couple, and for two years after a person
 * reaches the retirement age.
 */
export function ssa44ActiveInYear(
  { plan, lifeAgeOf }: Pick<RunFacts, 'plan' | 'lifeAgeOf'>,
  premiumYear: number,
): boolean {
  const { survivorYears = false, retirementYears = false } = plan.expenses.healthcare.ssa44 ?? {};
  const { people } = plan.household;
  const isSoonAfter = (year: number) => premiumYear > year && premiumYear <= year + 2;
  if (survivorYears && people.length > 1) {
    const firstDeath = Math.min(...people.map((person) => dobYear(person.dob) + lifeAgeOf(person)));
    if (isSoonAfter(firstDeath)) return true;
  }
  return (
    retirementYears &&
    people.some(
      ({ dob, retirementAge, longevity }) =>
        retirementAge !== null &&
        retirementAge <= longevity.planningAge &&
        isSoonAfter(dobYear(dob) + retirementAge),
    )
  );
}
