import type { NullableScalarComparison, ScalarComparison } from '#engine/compare/figures.ts';
import type { SpendingCapacityComparison } from '#engine/compare/spendingCapacity.ts';
import { yearRunItems } from '#engine/foundation/yearLists.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { fmtMoney, fmtSignedMoney } from '#report-model/moneyFormats.ts';
import type { CalculationPhase } from './calculationPhase.ts';

// The functions in this file write a meeting's figures, both for the adviser's window and for the
// client's display.

export const MISSING_FIGURE = '—';

/** Writes an amount of money, or a dash if there is none. */
export const amountOrNone = (amount: number | null): string =>
  amount === null ? MISSING_FIGURE : fmtMoney(amount);

export const changeOrNone = ({ delta }: NullableScalarComparison): string =>
  delta === null ? MISSING_FIGURE : fmtSignedMoney(Math.round(delta));

/**
 * Writes a spending capacity, or how far it exceeds the current spending. "≥" means that the search
 * for the capacity did not converge, so that the true amount may be higher.
 */
export function capacityAmount(amount: number | null, hasConverged: boolean): string {
  return amount === null || hasConverged ? amountOrNone(amount) : `≥ ${fmtMoney(amount)}`;
}

/**
 * Writes the difference between two spending capacities. It is only a bound if the search for one
 * of them did not converge, and unknown if neither search did.
 */
export function capacityDifference({
  maxBaseAnnual,
  baselineConverged,
  proposalConverged,
}: Pick<
  SpendingCapacityComparison,
  'maxBaseAnnual' | 'baselineConverged' | 'proposalConverged'
>): string {
  const change = changeOrNone(maxBaseAnnual);
  if (maxBaseAnnual.delta === null || (baselineConverged && proposalConverged)) return change;
  if (!baselineConverged && !proposalConverged) return MISSING_FIGURE;
  return `${baselineConverged ? '≥' : '≤'} ${change}`;
}

/** Writes a success rate from 0 to 1 in whole percent: "91%". */
export const ratePercent = (rate: number): string => `${wholePercent(rate)}%`;

/**
 * The difference between two success rates in points. Both are rounded first, so that the
 * difference matches the rates as shown.
 */
export const ratePoints = ({
  baseline,
  proposal,
}: Pick<ScalarComparison, 'baseline' | 'proposal'>): number =>
  wholePercent(proposal) - wholePercent(baseline);

export function pointsDifference(points: number): string {
  const sign = points > 0 ? '+' : points < 0 ? '−' : '';
  return `${sign}${countOf(Math.abs(points), 'point')}`;
}

const wholePercent = (rate: number): number => Math.round(rate * 100);

/** "2027 to 2029, 2031, 2033 and 2034" */
export function yearRuns(years: readonly number[]): string {
  const items = yearRunItems(years);
  const last = items.pop() ?? '';
  return items.length === 0 ? last : `${items.join(', ')} and ${last}`;
}

export const phaseStatusLabel = ({ status }: Pick<CalculationPhase<unknown>, 'status'>): string =>
  PHASE_STATUS_LABELS[status];

const PHASE_STATUS_LABELS: Readonly<Record<CalculationPhase<unknown>['status'], string>> = {
  idle: 'Waiting',
  running: 'Calculating',
  current: 'Current',
  error: 'Failed',
};
