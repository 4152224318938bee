import { jointSurvivalPercentileAge, survivalPercentileAge } from '../../../longevity/survival.ts';
import { dobYear, householdPlanningHorizonYear } from '../../../model/household.ts';
import type { Plan } from '../../../model/planSchema.ts';
import type { RunFacts } from '../yearFacts.ts';

const SURVIVAL_PCT = { survival25: 25, survival10: 10 } as const;

/** The last year for which an amortized portfolio is to pay. */
export function abwHorizonYear({ plan, startYear }: Pick<RunFacts, 'plan' | 'startYear'>): number {
  const horizon = plan.expenses.spendingPolicy?.abw?.horizon ?? 'planningAge';
  if (horizon === 'planningAge') return householdPlanningHorizonYear(plan);
  return lastYearSurvived(plan.household.people, startYear, SURVIVAL_PCT[horizon]);
}

/** The last year that somebody of a household reaches with a probability of at least `percent`. */
function lastYearSurvived(
  people: Plan['household']['people'],
  startYear: number,
  percent: number,
): number {
  const [first, second] = people.map(({ dob, sex }) => ({ age: startYear - dobYear(dob), sex }));
  if (first === undefined) return startYear;
  const age = second
    ? jointSurvivalPercentileAge(first, second, percent)
    : survivalPercentileAge(first.age, first.sex, percent);
  return startYear + age - first.age;
}
