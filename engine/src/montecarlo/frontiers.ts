import type { Plan } from '../model/planSchema.ts';
import {
  type ComparedPlan,
  comparePlansOnSharedMarketPaths,
  type SharedPathOptions,
} from './sharedMarketPaths.ts';
import { type SweepMetrics, sweepMetricsOf } from './sweepMetrics.ts';

/**
 * How likely a plan is to succeed if the household spends another amount, or retires earlier or
 * later.
 */
export interface SuccessFrontierPoint extends SweepMetrics {
  readonly id: string;
  readonly label: string;
  /**
   * The yearly base spending, or the earliest retirement age in the household (0 if nobody has
   * one).
   */
  readonly x: number;
}

interface Variant extends ComparedPlan {
  readonly x: number;
}

const SPENDING_MULTIPLIERS = [0.85, 0.9, 0.95, 1, 1.05, 1.1, 1.15];

export function buildSpendingSuccessFrontier(
  plan: Plan,
  options: SharedPathOptions,
): SuccessFrontierPoint[] {
  const variants = SPENDING_MULTIPLIERS.map((multiplier) => {
    const percent = Math.round(multiplier * 100);
    const baseAnnual = Math.round(plan.expenses.baseAnnual * multiplier);
    return {
      id: `spending-${percent}`,
      label: `${percent}% spending`,
      x: baseAnnual,
      plan: { ...plan, expenses: { ...plan.expenses, baseAnnual } },
    };
  });
  return frontierOf(variants, options);
}

const RETIREMENT_AGE_DELTAS = [-2, -1, 0, 1, 2];

export function buildRetirementAgeSuccessFrontier(
  plan: Plan,
  options: SharedPathOptions,
): SuccessFrontierPoint[] {
  const variants = RETIREMENT_AGE_DELTAS.map((delta) => {
    const people = plan.household.people.map((person) => {
      const { retirementAge: age } = person;
      return { ...person, retirementAge: age && Math.min(80, Math.max(30, age + delta)) };
    });
    const ages = people.flatMap(({ retirementAge }) => retirementAge ?? []);
    const years = Math.abs(delta);
    return {
      id: `retirement-${delta < 0 ? 'minus' : 'plus'}-${years}`,
      label:
        delta === 0 ? 'Current retirement age' : `${years}y ${delta < 0 ? 'earlier' : 'later'}`,
      x: ages.length > 0 ? Math.min(...ages) : 0,
      plan: { ...plan, household: { ...plan.household, people } },
    };
  });
  return frontierOf(variants, options);
}

function frontierOf(
  variants: readonly Variant[],
  options: SharedPathOptions,
): SuccessFrontierPoint[] {
  const { rows } = comparePlansOnSharedMarketPaths(variants, options);
  return rows.map(({ id, label, summary }, place) => ({
    id,
    label,
    x: variants[place]?.x ?? 0,
    ...sweepMetricsOf(summary),
  }));
}
