/*
 * Sets two Monte Carlo summaries side by side, figure by figure and year by year. `riskFigures`
 * flattens each summary into a record with the same keys, which `compareRecord` then pairs. The
 * chance of depletion is handled separately, because the two summaries may list different years.
 * Nothing is simulated here: the caller must pass summaries that come from the markets it
 * describes.
 */
import type { MarketModelConfig } from '../markets/createMarketModel.ts';
import type { CareShockParams } from '../montecarlo/careShock.ts';
import type { MonteCarloSummary } from '../montecarlo/monteCarloSummary.ts';
import type { SharedPathOptions } from '../montecarlo/sharedMarketPaths.ts';
import {
  type ComparedFigures,
  compareRecord,
  compareScalars,
  type ScalarComparison,
} from './figures.ts';

/** How two plans fare over the same markets. */
export interface RiskComparison extends ComparedFigures<ReturnType<typeof riskFigures>> {
  /**
   * The settings behind both summaries, with the defaults filled in.
   */
  readonly provenance: {
    readonly seed: number;
    readonly pathCount: number;
    readonly model: MarketModelConfig;
    readonly stochasticLongevity: boolean;
    readonly ltcShock: CareShockParams | null;
  };
  readonly depletionProbabilityByYear: readonly {
    readonly year: number;
    readonly cumulativeProbability: ScalarComparison;
  }[];
}

type Markets = Pick<
  SharedPathOptions,
  'seed' | 'pathCount' | 'model' | 'stochasticLongevity' | 'ltcShock'
>;

export function riskComparison(
  { seed, pathCount, model, stochasticLongevity = false, ltcShock = null }: Markets,
  baseline: MonteCarloSummary,
  proposal: MonteCarloSummary,
): RiskComparison {
  // Collects the years of both plans. If the baseline lists 2040 and 2045 and the proposal 2042,
  // all three are compared.
  const years = [baseline, proposal].flatMap(({ depletionProbabilityByYear }) =>
    depletionProbabilityByYear.map(({ year }) => year),
  );
  return {
    provenance: { seed, pathCount, model, stochasticLongevity, ltcShock },
    ...compareRecord(riskFigures(baseline), riskFigures(proposal)),
    depletionProbabilityByYear: [...new Set(years)]
      .sort((a, b) => a - b)
      .map((year) => ({
        year,
        cumulativeProbability: compareScalars(
          cumulativeAt(baseline, year),
          cumulativeAt(proposal, year),
        ),
      })),
  };
}

/**
 * Both plans must pass through this one function, because the comparison relies on equal keys.
 */
function riskFigures(summary: MonteCarloSummary) {
  const { downsideRisk, spendingShortfall, adjustments } = summary;
  const { p10, p50, p90 } = summary.endingAfterTaxEstate.percentiles;
  return {
    successRate: summary.successRate,
    requiredFloorSuccessRate: summary.requiredFloorSuccessRate,
    targetLifestyleSuccessRate: summary.targetLifestyleSuccessRate,
    targetAttainmentP50: summary.targetAttainmentPct.p50,
    expectedShortfallDollars: downsideRisk.expectedShortfallDollars,
    expectedRequiredShortfallDollars: downsideRisk.expectedRequiredShortfallDollars,
    expectedTargetShortfallDollars: downsideRisk.expectedTargetShortfallDollars,
    averageTotalShortfallDollars: spendingShortfall.averageTotalShortfallDollars,
    averageRequiredShortfallDollars: spendingShortfall.averageRequiredShortfallDollars,
    averageTargetShortfallDollars: spendingShortfall.averageTargetShortfallDollars,
    probabilityOfAdjustment: adjustments.pathsWithCut,
    medianMaxCutDepth: adjustments.medianMaxCutDepth,
    p90MaxCutDepth: adjustments.p90MaxCutDepth,
    estateP10: p10,
    estateP50: p50,
    estateP90: p90,
  };
}

/**
 * The chance that the money has run out by the end of `year`. A summary lists only the years in
 * which a path fails, so the last of them up to `year` counts.
 */
function cumulativeAt({ depletionProbabilityByYear }: MonteCarloSummary, year: number): number {
  // Needs the entries in ascending order of year. With 0.1 in 2040 and 0.3 in 2045, the year 2042
  // gives 0.1. A year before the first entry gives 0, as no path has failed by then.
  const row = depletionProbabilityByYear.findLast((entry) => entry.year <= year);
  return row?.cumulativeProbability ?? 0;
}
