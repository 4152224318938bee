import type { Plan } from '../model/planSchema.ts';
import { type MoneyLastsFigures, moneyLasts } from './moneyLasts.ts';
import type { SimulateOptions } from './simulate/simulateOptions.ts';
import { type ProjectionResult, simulatePlan } from './simulate/simulatePlan.ts';
import { type ProjectionSummary, summarizeProjection } from './summary.ts';

type Runs<Figures> = Readonly<Record<'noCare' | 'careUninsured' | 'careInsured', Figures>>;

export interface LtcStress extends Runs<ProjectionSummary> {
  readonly lasts: Runs<MoneyLastsFigures>;
  readonly hasCareEvents: boolean;
  readonly hasLtcPolicy: boolean;
}

/**
 * Compares three projections to show what long-term care costs a household and what its insurance
 * saves: without care and its insurance, with uninsured care, and the plan as it is. Callers that
 * already have the last projection can pass it as `insuredResult`.
 */
export function compareLtcStress(
  plan: Plan,
  options: SimulateOptions,
  insuredResult?: ProjectionResult,
): LtcStress {
  const uninsured = { ...plan, insurance: plan.insurance.filter(({ kind }) => kind !== 'ltc') };
  const noCare = run({ ...uninsured, careEvents: [] }, options);
  const careUninsured = run(uninsured, options);
  const careInsured = run(plan, options, insuredResult);
  return {
    noCare: noCare.summary,
    careUninsured: careUninsured.summary,
    careInsured: careInsured.summary,
    lasts: {
      noCare: noCare.lasts,
      careUninsured: careUninsured.lasts,
      careInsured: careInsured.lasts,
    },
    hasCareEvents: plan.careEvents.length > 0,
    hasLtcPolicy: plan.insurance.some(({ kind }) => kind === 'ltc'),
  };
}

function run(plan: Plan, options: SimulateOptions, result = simulatePlan(plan, options)) {
  const summary = summarizeProjection(plan, result, { conversionFreeRun: null });
  return { summary, lasts: moneyLasts(result) };
}
