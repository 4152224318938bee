/*
 * Simulates the given plans one after another with the same seed, path count, start year and
 * market configuration, and reduces each run to a summary. The rows come back in the order of the
 * plans, and a single progress count spans all of them.
 */
import { createMarketModel, type MarketModelConfig } from '../markets/createMarketModel.ts';
import type { Plan } from '../model/planSchema.ts';
import type { TaxCalculator } from '../tax/taxCalculator.ts';
import { type MonteCarloRunOptions, runMonteCarloPaths } from './monteCarloPaths.ts';
import { aggregateMonteCarlo, type MonteCarloSummary } from './monteCarloSummary.ts';

export interface ComparedPlan {
  readonly id: string;
  readonly label: string;
  readonly plan: Plan;
  /** If absent, `SharedPathOptions.taxCalculator` applies. */
  readonly taxCalculator?: TaxCalculator;
}

export interface SharedPathOptions
  extends Pick<
    MonteCarloRunOptions,
    'seed' | 'pathCount' | 'startYear' | 'taxCalculator' | 'stochasticLongevity' | 'ltcShock'
  > {
  readonly model: MarketModelConfig;
  readonly onProgress?: (completed: number, total: number) => void;
}

export interface SharedPathComparison {
  readonly seed: number;
  readonly pathCount: number;
  readonly rows: readonly {
    readonly id: string;
    readonly label: string;
    readonly summary: MonteCarloSummary;
  }[];
}

/**
 * Runs several plans through the same markets, so that all differences come from the plans
 * themselves.
 */
export function comparePlansOnSharedMarketPaths(
  plans: readonly ComparedPlan[],
  { model, onProgress, ...options }: SharedPathOptions,
): SharedPathComparison {
  const { seed, pathCount } = options;
  const total = plans.length * pathCount;
  const rows = plans.map(({ id, label, plan, taxCalculator = options.taxCalculator }, index) => {
    // `taxCalculator` has to follow the spread of `options`, or the shared calculator would
    // replace the plan's own.
    const run = runMonteCarloPaths(plan, {
      ...options,
      taxCalculator,
      model: createMarketModel(model),
      // `done` counts within the current plan, so the paths of the plans before it are added. For
      // three plans of 1,000 paths, a `done` of 250 in the third is reported as 2 * 1,000 + 250 =
      // 2,250 of 3,000.
      onPathDone: (done) => onProgress?.(index * pathCount + done, total),
    });
    return { id, label, summary: aggregateMonteCarlo(run) };
  });
  return { seed, pathCount, rows };
}
