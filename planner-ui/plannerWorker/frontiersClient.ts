import type { AnnuitizationSweep } from '#engine/montecarlo/annuitizationSweep.ts';
import type { SuccessFrontierPoint } from '#engine/montecarlo/frontiers.ts';
import type { FrontierRequest } from '#workers/planner/frontierQuestion.ts';
import { askPlanner } from './askPlanner.ts';
import type { QuestionRun } from './useAnswer.ts';

/**
 * How the success rate changes with other spending, other retirement ages, or an income for life.
 */
export interface StochasticFrontiers {
  readonly spending: readonly SuccessFrontierPoint[];
  readonly retirement: readonly SuccessFrontierPoint[];
  readonly annuitization: AnnuitizationSweep;
}

/** Calculates the three parts of `StochasticFrontiers` at the same time, each on its own worker. */
export async function runStochasticFrontiers(
  request: FrontierRequest,
  { signal, onProgress }: QuestionRun,
): Promise<StochasticFrontiers> {
  const shares = [0, 0, 0];
  const optionsOf = (frontier: number) => ({
    signal,
    errorLabel: 'Frontier worker failed',
    onProgress: (share: number) => {
      shares[frontier] = share;
      onProgress(Math.min(...shares));
    },
  });
  const [spending, retirement, annuitization] = await Promise.all([
    askPlanner('spendingFrontier', request, optionsOf(0)),
    askPlanner('retirementFrontier', request, optionsOf(1)),
    askPlanner('annuitizationSweep', request, optionsOf(2)),
  ]);
  return { spending, retirement, annuitization };
}
