/*
 * Flattens a Monte Carlo summary into one level of plain numbers: three success rates are copied
 * unchanged, the 10th and 50th percentiles of the after-tax estate become its low and median
 * figures, and the expected shortfall is lifted out of the downside risk.
 */
import type { MonteCarloSummary } from './monteCarloSummary.ts';

/** The figures by which variants of a plan are compared. */
export interface SweepMetrics
  extends Pick<
    MonteCarloSummary,
    'successRate' | 'requiredFloorSuccessRate' | 'targetLifestyleSuccessRate'
  > {
  readonly p10EndingAfterTaxEstate: number;
  readonly medianEndingAfterTaxEstate: number;
  readonly expectedShortfallDollars: number;
}

export function sweepMetricsOf(summary: MonteCarloSummary): SweepMetrics {
  const { percentiles } = summary.endingAfterTaxEstate;
  return {
    successRate: summary.successRate,
    requiredFloorSuccessRate: summary.requiredFloorSuccessRate,
    targetLifestyleSuccessRate: summary.targetLifestyleSuccessRate,
    p10EndingAfterTaxEstate: percentiles.p10,
    medianEndingAfterTaxEstate: percentiles.p50,
    expectedShortfallDollars: summary.downsideRisk.expectedShortfallDollars,
  };
}
