import { compareScalars, type ScalarComparison } from '#engine/compare/figures.ts';
import type { HeadlineRate } from '../../headline/successRate.ts';

/**
 * Thrown if two success rates come from different numbers of markets, or start in different years.
 * `engineRefusalOf` recognizes this error by its `name` and `reason`.
 */
export class MonteCarloComparisonRefusal extends RangeError {
  override readonly name = 'MonteCarloComparisonRefusal';
  readonly reason: 'path-counts-differ' | 'start-years-differ';

  constructor(reason: MonteCarloComparisonRefusal['reason'], message: string) {
    super(message);
    this.reason = reason;
  }
}

/**
 * Compares two success rates: the shares of markets in which the money lasts, from 0 to 1. Throws
 * if they come from different numbers of markets, or start in different years.
 */
export function compareMonteCarloSuccessRates(
  baseline: HeadlineRate,
  proposal: HeadlineRate,
): ScalarComparison {
  if (baseline.pathCount !== proposal.pathCount) {
    throw new MonteCarloComparisonRefusal(
      'path-counts-differ',
      `Success rates are compared only on the same number of paths; the baseline ran ${baseline.pathCount} and the proposal ${proposal.pathCount}`,
    );
  }
  if (baseline.startYear !== proposal.startYear) {
    throw new MonteCarloComparisonRefusal(
      'start-years-differ',
      `Success rates are compared only from one start year; the baseline starts in ${baseline.startYear} and the proposal in ${proposal.startYear}`,
    );
  }
  return compareScalars(baseline.rate, proposal.rate);
}

/** A smaller change of the success rate counts as none. In percentage points. */
const MC_DELTA_FLAT_PTS = 0.05;

export type McDelta =
  { readonly flat: true } | { readonly flat: false; readonly good: boolean; readonly text: string };

export function formatMcDelta(delta: number): McDelta {
  const points = delta * 100;
  if (Math.abs(points) < MC_DELTA_FLAT_PTS) return { flat: true };
  const good = points > 0;
  return { flat: false, good, text: `${good ? '+' : '−'}${Math.abs(points).toFixed(1)} pts` };
}
