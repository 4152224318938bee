/*
 * Builds two edits of a plan: one shifts every retirement age in the household by the same number
 * of years, the other scales base spending by a percentage. Both check the request, refuse a
 * change that the plan cannot take, and return an edited copy with a name for it. Only the
 * retirement edit consults the projection, to find out whether the shift can matter at all.
 */
import { groupedNumber } from '#engine/foundation/groupedNumber.ts';
import { RETIREMENT_AGE_BOUNDS } from '../../../planFields/fieldBounds.ts';
import { validateNumber } from './inputChecks.ts';
import { type LeverBuild, type LeverOutcome, refused } from './leverBuild.ts';
import { retirementAgeChangeCanAffectProjection } from './retirementAgeEffect.ts';

export function buildRetirementAgeLever({
  plan,
  request: { yearsDelta },
  context: { startYear },
  yearsOf,
}: LeverBuild<'retirementAge'>): LeverOutcome {
  const label = 'Retirement-age change';
  const issue = validateNumber(yearsDelta, label, { integer: true, min: -50, max: 50 });
  if (issue !== null) return refused(issue);
  const { people } = plan.household;
  const workers = people.filter(({ retirementAge }) => retirementAge !== null);
  if (workers.length === 0) {
    return refused('Add a retirement age to the household before using this lever.');
  }
  const warnings: string[] = [];
  if (workers.length < people.length) {
    warnings.push('People without a retirement age are left unchanged.');
  }
  const shifted = people.map((person) =>
    person.retirementAge === null
      ? person
      : { ...person, retirementAge: person.retirementAge + yearsDelta },
  );
  // A shift within the limits above can still push one person's age out of bounds. A single such
  // person refuses the whole change, since the scenario is named for all of the household.
  for (const { name, retirementAge } of shifted) {
    const ageIssue =
      retirementAge === null
        ? null
        : validateNumber(retirementAge, `${name} retirement age`, RETIREMENT_AGE_BOUNDS ?? {});
    if (ageIssue !== null) return refused(ageIssue, warnings);
  }
  // Passes the people with their original ages, because the check adds `yearsDelta` itself.
  // Passing the shifted ones would count it twice.
  const matters = people.some((person) =>
    retirementAgeChangeCanAffectProjection(plan, person, yearsDelta, startYear, yearsOf),
  );
  if (!matters) {
    return refused('No shifted retirement boundary overlaps the active projection.', warnings);
  }
  if (plan.incomes.some((income) => income.type === 'wages' && income.endAge !== null)) {
    warnings.push(
      'Wage streams with an explicit stop age do not follow the retirement-age change.',
    );
  }
  return {
    ok: true,
    name: `All household retirement ages ${Math.abs(yearsDelta)}y ${yearsDelta < 0 ? 'earlier' : 'later'}`,
    edited: { ...plan, household: { ...plan.household, people: shifted } },
    warnings,
  };
}

export function buildSpendingLever({
  plan,
  request: { percentChange },
}: LeverBuild<'spending'>): LeverOutcome {
  const issue = validateNumber(percentChange, 'Spending change', { min: -100, max: 100 });
  if (issue !== null) return refused(issue);
  const { baseAnnual, requiredAnnual = 0, spendingPolicy } = plan.expenses;
  if (spendingPolicy?.mode === 'abw') {
    return refused('Base spending is not used while the ABW spending policy is active.');
  }
  if (baseAnnual === 0) {
    return refused('Base spending is zero; enter spending before applying a percentage change.');
  }
  // Rounded to a whole amount before the comparison with required spending: 50,000 with a change
  // of -10 gives 45,000, which is refused if 48,000 is required.
  const proposed = Math.round(baseAnnual * (1 + percentChange / 100));
  if (proposed < requiredAnnual) {
    return refused(
      `The proposed spending is below required spending (${groupedNumber(requiredAnnual)}).`,
    );
  }
  return {
    ok: true,
    name: `Household base spending: ${groupedNumber(proposed)} per year`,
    edited: { ...plan, expenses: { ...plan.expenses, baseAnnual: proposed } },
  };
}
