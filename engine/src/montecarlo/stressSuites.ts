/*
 * Replays recorded history over a plan, once for each position at which a window fits into the
 * series, forwards and then backwards. A first simulation, run without a replayed market, tells
 * how many years the plan lasts and so how long a window is by default. For each window,
 * `replayedPositions` assigns historical positions to the projected years, the replay turns them
 * into a market, and `windowView` reduces the simulated result to the figures by which the windows
 * are ranked.
 */
import { historicalReplay, type ReplayConfig } from '../markets/historicalReplay.ts';
import { HISTORICAL_YEARS } from '../markets/historicalYears.ts';
import type { Plan } from '../model/planSchema.ts';
import { type ProjectionResult, simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { type ProjectionSummary, summarizeProjection } from '../projection/summary.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';

/**
 * Includes the replay settings, because the whole request is handed to `historicalReplay`.
 */
export interface HistoricalSuitesRequest extends ReplayConfig {
  readonly plan: Plan;
  readonly startYear: number;
  /** How many of the worst windows to return. */
  readonly worstWindowCount?: number;
  /** If absent, the length of the projection, or of recorded history if that is shorter. */
  readonly windowLengthYears?: number;
}

/**
 * How a plan would have fared in the worst stretches of recorded history. One suite replays the
 * years of a stretch in their order, the other in reverse.
 */
export interface HistoricalStressSuitesView {
  readonly windowLengthYears: number;
  readonly suites: readonly HistoricalStressSuite[];
}

export type SuiteKind = 'rolling' | 'reversed';

export interface HistoricalStressSuite {
  readonly kind: SuiteKind;
  readonly name: string;
  readonly windowLengthYears: number;
  readonly worstByEndingAfterTaxEstate: readonly HistoricalStressWindow[];
  readonly worstByTotalShortfall: readonly HistoricalStressWindow[];
}

export interface HistoricalStressWindow {
  readonly suite: SuiteKind;
  readonly label: string;
  /**
   * The earliest year of the stretch, also when it is replayed in reverse and this year comes
   * last.
   */
  readonly startHistoricalYear: number;
  readonly endHistoricalYear: number;
  readonly reversed: boolean;
  /** Whether the money lasts. */
  readonly success: boolean;
  readonly projection: Pick<ProjectionResult, 'depletionYear'>;
  readonly summary: Pick<ProjectionSummary, 'endingAfterTaxEstate'>;
  readonly totalShortfall: number;
  readonly totalRequiredShortfall: number;
  readonly totalTargetShortfall: number;
}

/**
 * The suites are returned in this order.
 */
const SUITES: readonly SuiteKind[] = ['rolling', 'reversed'];

export function runHistoricalStressSuites(
  request: HistoricalSuitesRequest,
): HistoricalStressSuitesView {
  const { plan, startYear, worstWindowCount = 5 } = request;
  const seriesLength = HISTORICAL_YEARS.length;
  const { windowLengthYears: wanted } = request;
  if (wanted !== undefined && !isWholeWithin(wanted, seriesLength)) {
    throw new RangeError(
      `Historical stress windowLengthYears must be a whole number of years from 1 to ${seriesLength} (the length of the historical series); got ${wanted}.`,
    );
  }
  // There is no upper limit: a count above the number of windows just returns them all.
  if (!isWholeWithin(worstWindowCount, Number.POSITIVE_INFINITY)) {
    throw new RangeError(
      `Historical stress worstWindowCount must be a whole number of at least 1; got ${worstWindowCount}.`,
    );
  }
  const options = { startYear, taxCalculator: taxCalculatorFor(plan) };
  const projectionYears = simulatePlan(plan, options).years.length;
  // The lower limit of 1 matters for a projection without years: a window of length 0 would add a
  // start position beyond the end of the series.
  const windowLengthYears = wanted ?? Math.max(1, Math.min(projectionYears, seriesLength));
  const replay = historicalReplay(request);
  // Keeps to the starts whose window ends within the series. A series of 100 years and a window of
  // 30 would give 71 starts, 0 to 70.
  const starts = Array.from({ length: seriesLength - windowLengthYears + 1 }, (_, start) => start);
  const suites = SUITES.map((suite) => {
    const windows = starts.map((start) => {
      // The projection keeps its full length whatever the window, so a short window is repeated
      // and a long one is used in part.
      const positions = replayedPositions(start, windowLengthYears, projectionYears, suite);
      const result = simulatePlan(plan, { ...options, market: replay(positions) });
      const summary = summarizeProjection(plan, result, { conversionFreeRun: null });
      return windowView(suite, start, windowLengthYears, result, summary);
    });
    // The poorest estate comes first. The sort by shortfall below starts from this order and is
    // stable, so windows with equal shortfalls, such as those with none, stay ranked by estate.
    const byEstate = windows.toSorted((a, b) => estateOf(a) - estateOf(b));
    return {
      kind: suite,
      name: suiteName(suite, windowLengthYears),
      windowLengthYears,
      worstByEndingAfterTaxEstate: byEstate.slice(0, worstWindowCount),
      worstByTotalShortfall: byEstate
        .toSorted((a, b) => b.totalShortfall - a.totalShortfall)
        .slice(0, worstWindowCount),
    };
  });
  return { windowLengthYears, suites };
}

/**
 * `Number.isInteger` also turns down `NaN` and infinite values.
 */
const isWholeWithin = (value: number, most: number): boolean =>
  Number.isInteger(value) && value >= 1 && value <= most;

const estateOf = ({ summary }: HistoricalStressWindow): number => summary.endingAfterTaxEstate;

const suiteName = (suite: SuiteKind, years: number): string =>
  suite === 'rolling'
    ? `Every ${years}-year stretch of history`
    : `Every ${years}-year stretch of history, backwards`;

/**
 * For each projected year, the position of the historical year that it replays. If the projection
 * is longer than the window, the window is repeated.
 */
export function replayedPositions(
  start: number,
  windowLength: number,
  projectionYears: number,
  suite: SuiteKind,
): number[] {
  // With a start of 10 and a window of 4, projected year 5 has offset 1: it replays position 11,
  // or 10 + 4 - 1 - 1 = 12 in reverse.
  return Array.from({ length: projectionYears }, (_, year) => {
    const offset = year % windowLength;
    return start + (suite === 'reversed' ? windowLength - 1 - offset : offset);
  });
}

function windowView(
  suite: SuiteKind,
  start: number,
  windowLength: number,
  { years, depletionYear }: ProjectionResult,
  { endingAfterTaxEstate }: ProjectionSummary,
): HistoricalStressWindow {
  const startHistoricalYear = HISTORICAL_YEARS[start]?.year ?? Number.NaN;
  // Counts on the series having consecutive calendar years: 30 years from 1966 end in 1995.
  const endHistoricalYear = startHistoricalYear + windowLength - 1;
  const reversed = suite === 'reversed';
  // The shortfalls are summed over all projected years, including those in which a window is
  // repeated, so they do not depend on the window length alone.
  return {
    suite,
    label: `${startHistoricalYear}-${endHistoricalYear}${reversed ? ' reversed' : ''}`,
    startHistoricalYear,
    endHistoricalYear,
    reversed,
    success: depletionYear === null,
    projection: { depletionYear },
    summary: { endingAfterTaxEstate },
    totalShortfall: years.reduce((sum, year) => sum + year.shortfall, 0),
    totalRequiredShortfall: years.reduce((sum, year) => sum + year.requiredShortfall, 0),
    totalTargetShortfall: years.reduce((sum, year) => sum + year.targetShortfall, 0),
  };
}
