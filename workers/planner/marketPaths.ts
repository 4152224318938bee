/*
 * Simulates a slice of a Monte Carlo run in a worker. The tax calculator and the market model are
 * built here from the plan and the model settings, because a posted request cannot carry
 * functions.
 */
import { createMarketModel, type MarketModelConfig } from '#engine/markets/createMarketModel.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import {
  type MonteCarloRunOptions,
  runMonteCarloPaths,
} from '#engine/montecarlo/monteCarloPaths.ts';
import type { MonteCarloRun } from '#engine/montecarlo/monteCarloRecords.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import type { Asker } from '../answerQuestions.ts';

/** A part of a Monte Carlo run, which several workers share. */
export interface PathsRequest
  extends Omit<MonteCarloRunOptions, 'taxCalculator' | 'model' | 'onPathDone'> {
  readonly plan: Plan;
  readonly model: MarketModelConfig;
}

export function runMcRequest(
  { plan, model, ...run }: PathsRequest,
  { transfer }: Asker,
): MonteCarloRun {
  const result = runMonteCarloPaths(plan, {
    ...run,
    taxCalculator: taxCalculatorFor(plan),
    model: createMarketModel(model),
  });
  // Hands over the buffers instead of copying them. Each path needs its own, since a transfer list
  // may not name one twice.
  transfer(result.paths.map(({ investableByYear }) => investableByYear.buffer));
  return result;
}
