import type { MoneyLastsComparison } from '#engine/compare/compareMoneyLasts.ts';
import { fmtMoneyCompact, fmtSignedMoney } from '#report-model/moneyFormats.ts';

// The functions in this file describe differences between two plans. A difference is Plan B minus
// Plan A.

const NO_DIFFERENCE = '—';

export const moneyDifference = (delta: number): string => fmtSignedMoney(delta, fmtMoneyCompact);

export const percentagePointDifference = (delta: number): string =>
  `${signOf(delta)}${Math.round(Math.abs(delta))} pp`;

export function yearsDifference(delta: number | null): string {
  if (delta === null) return NO_DIFFERENCE;
  const years = Math.round(Math.abs(delta));
  if (years === 0) return 'same';
  return `${signOf(delta)}${years} ${years === 1 ? 'yr' : 'yrs'}`;
}

/**
 * How much longer Plan B's money lasts. With ≥ or ≤ if only one plan runs out, because the other
 * one's money might last beyond its last year.
 */
export function lastsDifference({
  baseline,
  proposal,
  delta,
  bound,
}: MoneyLastsComparison): string {
  if (bound === 'bothFull' || delta === null) {
    return baseline.endYear === proposal.endYear ? 'same' : 'both full plan';
  }
  const years = yearsDifference(delta);
  return bound === null ? years : `${bound === 'atLeast' ? '≥' : '≤'} ${years}`;
}

/**
 * The difference in years that decides the color. Zero if the plan in which the money lasts ends
 * before the other plan's money runs out, because it is then unknown which money lasts longer.
 */
export function yearsThatCount({ delta, bound }: MoneyLastsComparison): number | null {
  if (delta === null) return null;
  if (bound === 'atMost') return Math.min(0, delta);
  return bound === 'atLeast' ? Math.max(0, delta) : delta;
}

const signOf = (delta: number): string => (delta > 0 ? '+' : delta < 0 ? '−' : '');
