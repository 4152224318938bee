/*
 * Compares a baseline plan with a proposal, adding the tax and progress functions that a posted
 * request cannot carry.
 */
import {
  compareScenarioPlans,
  type ScenarioComparisonOptions,
  type ScenarioPlanComparison,
  type StochasticComparisonOptions,
} from '#engine/compare/compareScenarioPlans.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import type { Asker } from '../answerQuestions.ts';

export interface ScenarioComparisonRequest
  extends Pick<ScenarioComparisonOptions, 'startYear' | 'spendingCapacity'> {
  readonly baseline: Plan;
  readonly proposal: Plan;
  readonly stochastic?: Omit<StochasticComparisonOptions, 'onProgress'>;
}

export function runScenarioComparisonRequest(
  { baseline, proposal, stochastic, ...options }: ScenarioComparisonRequest,
  { onProgress }: Asker,
): ScenarioPlanComparison {
  // Passes `taxCalculatorFor` uncalled, since two plans are compared and each may need its own
  // calculator. Without `stochastic` the spread adds no key at all.
  return compareScenarioPlans(baseline, proposal, {
    ...options,
    taxCalculatorForPlan: taxCalculatorFor,
    ...(stochastic && { stochastic: { ...stochastic, onProgress } }),
  });
}
