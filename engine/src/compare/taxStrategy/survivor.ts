/*
 * Compares the baseline and the proposal over the years in which one spouse is left. Both sets of
 * projected years are bound to the comparison, and each is searched for the first survivor year.
 * If the two agree and the comparison covers that window for both plans, annual figures are summed
 * from there to the end. Otherwise the result is marked absent with a reason, while supplying only
 * one set is an error.
 */
import type { YearResult } from '../../projection/yearResult.ts';
import type { AnnualValueKey } from '../annualRows.ts';
import { boundYears, type ComparedSide, isYearWithout } from './comparedYears.ts';
import { TaxDocumentMismatchError } from './documentErrors.ts';
import type { TaxStrategyEvaluation } from './evaluationSchema.ts';
import { SURVIVOR_METRICS } from './tradeoffMetrics.ts';
import {
  deltaOf,
  metricFromComparison,
  type SurvivorDimension,
  type TradeoffMetric,
} from './tradeoffsSchema.ts';

const OPERATION = 'buildTaxStrategyTradeoffs';

/** Compares two plans for the surviving spouse, if the survivor's years are the same in both. */
export function buildSurvivorDimension(
  evaluation: TaxStrategyEvaluation,
  baselineYears: readonly YearResult[] | undefined,
  proposalYears: readonly YearResult[] | undefined,
): SurvivorDimension {
  if (baselineYears === undefined && proposalYears === undefined) {
    return { status: 'absent', reason: 'ledger-years-not-supplied' };
  }
  if (baselineYears === undefined || proposalYears === undefined) {
    throw new TaxDocumentMismatchError(
      `${OPERATION}: baselineYears and proposalYears must both be supplied or both omitted`,
    );
  }
  const { annual } = evaluation.comparison;
  const bind = (side: ComparedSide, years: readonly YearResult[]) => [
    ...boundYears(annual, years, { operation: OPERATION, side, figures: ['magi', 'tax'] }).values(),
  ];
  const baseline = bind('baseline', baselineYears);
  const proposal = bind('proposal', proposalYears);
  const firstSurvivorYear = firstSurvivorYearOf(proposal);
  // This also catches the case where only one plan has a survivor phase, since null differs from a
  // year. After it, null means that neither has one.
  if (firstSurvivorYear !== firstSurvivorYearOf(baseline)) {
    return { status: 'absent', reason: 'survivor-window-mismatch' };
  }
  if (firstSurvivorYear === null) return { status: 'absent', reason: 'no-survivor-phase' };
  // Sums over a window that one plan does not fully cover would not be comparable, so no metrics
  // are given.
  const isIncomplete = survivorRows(evaluation, firstSurvivorYear).some(
    (row) => isYearWithout('baseline', row) || isYearWithout('proposal', row),
  );
  if (isIncomplete) return { status: 'absent', reason: 'survivor-window-mismatch' };
  // The path keeps a status only where it differs from the one before: joint, joint, single,
  // single becomes joint, single. A status that returns later is listed again.
  return {
    status: 'evidence',
    firstSurvivorYear,
    filingStatusPath: proposal
      .filter(({ year }) => year >= firstSurvivorYear)
      .map(({ filingStatus }) => filingStatus)
      .filter((status, index, statuses) => status !== statuses[index - 1]),
    ...survivorMetrics(evaluation, firstSurvivorYear),
  };
}

/** The first year in which one person is left of several. */
function firstSurvivorYearOf(years: readonly YearResult[]): number | null {
  const living = years.map(({ people }) => people.filter(({ alive }) => alive).length);
  // Looks for a drop from at least two living people to exactly one: counts of 2, 2, 1 give index
  // 2. Someone who is alone from the first year has no predecessor, counts as following 0 and is
  // no survivor.
  const index = living.findIndex((count, at) => count === 1 && (living[at - 1] ?? 0) >= 2);
  // An index of -1 reads undefined, which becomes null.
  return years[index]?.year ?? null;
}

const survivorRows = ({ comparison }: TaxStrategyEvaluation, firstSurvivorYear: number) =>
  comparison.annual.filter(({ year }) => year >= firstSurvivorYear);

type SurvivorMetricName = keyof typeof SURVIVOR_METRICS;

/**
 * Maps each metric to the annual figure it sums. The names differ for `spendingShortfall`, which
 * reads `shortfall`. The type demands an entry for each name in `SURVIVOR_METRICS`.
 */
const SUMMED_FIGURES: Readonly<Record<SurvivorMetricName, AnnualValueKey>> = {
  tax: 'tax',
  spendingFunded: 'spendingFunded',
  spendingShortfall: 'shortfall',
  requiredShortfall: 'requiredShortfall',
  irmaaSurcharge: 'irmaaSurcharge',
  magi: 'magi',
};

export function survivorMetrics(
  evaluation: TaxStrategyEvaluation,
  firstSurvivorYear: number,
): Record<SurvivorMetricName, TradeoffMetric> {
  // The delta is taken between the two sums, not added up year by year. Whether a higher or lower
  // value is better comes from `SURVIVOR_METRICS`.
  const metrics = Object.entries(SUMMED_FIGURES).map(([name, key]) => {
    const betterDirection = SURVIVOR_METRICS[name as SurvivorMetricName];
    const baseline = sumAnnualSide(evaluation, firstSurvivorYear, key, 'baseline');
    const proposal = sumAnnualSide(evaluation, firstSurvivorYear, key, 'proposal');
    const delta = deltaOf(baseline, proposal);
    return [name, metricFromComparison({ baseline, proposal, delta }, betterDirection)];
  });
  return Object.fromEntries(metrics) as Record<SurvivorMetricName, TradeoffMetric>;
}

/** Adds up a figure of one plan over the survivor's years. Null if it is unknown in one of them. */
function sumAnnualSide(
  evaluation: TaxStrategyEvaluation,
  firstSurvivorYear: number,
  key: AnnualValueKey,
  side: ComparedSide,
): number | null {
  let sum = 0;
  for (const { values } of survivorRows(evaluation, firstSurvivorYear)) {
    const figure = values[key][side];
    // Skipping an unknown year would give a sum that looks complete but is too small in magnitude
    // or otherwise wrong, so the whole sum becomes unknown.
    if (figure === null) return null;
    sum += figure;
  }
  return sum;
}
