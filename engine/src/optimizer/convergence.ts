import { withOptimizedConversions, type YearConversion } from '../decisions/candidate.ts';
import type { Plan } from '../model/planSchema.ts';
import type { SimulateOptions } from '../projection/simulate/simulateOptions.ts';
import {
  DEFAULT_CONVERGENCE_MAX_YEAR_STEP_DOLLARS,
  DEFAULT_CONVERGENCE_OBJECTIVE_TOLERANCE_DOLLARS,
  DEFAULT_CONVERGENCE_SCHEDULE_TOLERANCE_DOLLARS,
} from './constants.ts';
import { aggregateConversions, roundDollars, scheduleWithConversions } from './conversions.ts';
import { calculatedPostProcessedSchedule, priceExecutedSchedule } from './postProcessing.ts';
import { buildOptimizerInput } from './solver/optimizerInput.ts';
import { optimizeSchedule } from './solver/solveSchedule.ts';
import type {
  ConvergenceDiagnostics,
  ConvergenceSettings,
  OptimizePlanOptions,
} from './types/answer.ts';
import type { OptimizerInput } from './types/input.ts';
import type { OptimizerSchedule, PostProcessedSchedule } from './types/schedule.ts';

export interface ConvergedSchedule {
  readonly schedule: OptimizerSchedule;
  readonly input: OptimizerInput;
  readonly diagnostics: ConvergenceDiagnostics;
}

export const DISABLED_CONVERGENCE: ConvergenceDiagnostics = { enabled: false };

/**
 * Solves the model again with figures from a projection of its own answer, which show better what
 * is taxed. Stops once the schedule or the estate hardly changes, when a new answer is worse or
 * there is none, or after `maxIterations`.
 */
export async function convergeSchedule(
  plan: Plan,
  options: OptimizePlanOptions,
  firstSolve: OptimizerSchedule,
  firstInput: OptimizerInput,
  settings: ConvergenceSettings,
  simulateOptions: SimulateOptions,
): Promise<ConvergedSchedule> {
  const {
    scheduleToleranceDollars = DEFAULT_CONVERGENCE_SCHEDULE_TOLERANCE_DOLLARS,
    objectiveToleranceDollars = DEFAULT_CONVERGENCE_OBJECTIVE_TOLERANCE_DOLLARS,
  } = settings;
  const first = priceExecutedSchedule(plan, firstSolve.conversions, simulateOptions);
  let kept = { schedule: firstSolve, input: firstInput };
  let incumbent = first;
  let iterations = 1;
  let converged = false;
  let finalMove = 0;
  while (!converged && iterations < normalizedConvergenceIterations(settings)) {
    const converting = withOptimizedConversions(plan, incumbent.executed);
    const input = buildOptimizerInput(plan, options, converting);
    const solved = await optimizeSchedule(input);
    iterations += 1;
    if (solved.endingAfterTax === null) break;
    const step = dampConvergenceStep(incumbent.executed, solved.conversions, settings);
    const priced = priceExecutedSchedule(plan, step, simulateOptions);
    if (priced.estate + 0.01 < incumbent.estate) break;
    finalMove = maxYearConversionMove(incumbent.executed, priced.executed);
    const gain = priced.estate - incumbent.estate;
    converged = finalMove <= scheduleToleranceDollars || gain <= objectiveToleranceDollars;
    kept = { schedule: scheduleWithConversions(solved, priced.executed), input };
    incumbent = priced;
  }
  return {
    ...kept,
    diagnostics: {
      enabled: true,
      iterations,
      converged,
      estateGainOverFirstSolveDollars: roundDollars(incumbent.estate - first.estate),
      finalMaxYearMoveDollars: roundDollars(finalMove),
    },
  };
}

/** How often the model may be solved, as a whole number. 1 if `maxIterations` is not finite. */
export const normalizedConvergenceIterations = ({ maxIterations }: ConvergenceSettings): number =>
  Number.isFinite(maxIterations) ? Math.max(1, Math.floor(maxIterations)) : 1;

/**
 * Moves a schedule towards a new solution: by the part `dampingFactor` of the difference, and in no
 * year by more than `maxYearStepDollars`.
 */
export function dampConvergenceStep(
  previous: readonly YearConversion[],
  solved: readonly YearConversion[],
  settings: ConvergenceSettings,
): YearConversion[] {
  const { dampingFactor = 1, maxYearStepDollars: wantedLimit = Number.NaN } = settings;
  const damping = Number.isFinite(dampingFactor) ? Math.min(1, Math.max(0, dampingFactor)) : 1;
  const isLimit = Number.isFinite(wantedLimit) && wantedLimit >= 0;
  const limit = isLimit ? wantedLimit : DEFAULT_CONVERGENCE_MAX_YEAR_STEP_DOLLARS;
  return yearPairs(previous, solved)
    .map(({ year, before, after }) => {
      const step = Math.min(limit, Math.max(-limit, damping * (after - before)));
      return { year, amount: roundDollars(Math.max(0, before + step)) };
    })
    .filter(({ amount }) => amount > 0);
}

/** The largest difference between two schedules in one year. */
export function maxYearConversionMove(
  a: readonly YearConversion[],
  b: readonly YearConversion[],
): number {
  return Math.max(0, ...yearPairs(a, b).map(({ before, after }) => Math.abs(after - before)));
}

/** Every year of either schedule, rising. */
function yearPairs(a: readonly YearConversion[], b: readonly YearConversion[]) {
  const before = aggregateConversions(a);
  const after = aggregateConversions(b);
  return [...new Set([...before.keys(), ...after.keys()])]
    .sort((x, y) => x - y)
    .map((year) => ({ year, before: before.get(year) ?? 0, after: after.get(year) ?? 0 }));
}

/**
 * Chooses between the first and the converged schedule: the one that leaves more, if
 * `calculatedPostProcessedSchedule` accepts it. The converged one if neither is better.
 */
export function selectConvergencePostProcessing(
  first: PostProcessedSchedule | null,
  converged: PostProcessedSchedule | null,
): 'first-solve' | 'converged' {
  const score = (postProcessed: PostProcessedSchedule | null) =>
    calculatedPostProcessedSchedule(postProcessed)?.cleanedValidation.afterTaxEstateDelta ??
    Number.NEGATIVE_INFINITY;
  return score(first) > score(converged) ? 'first-solve' : 'converged';
}
