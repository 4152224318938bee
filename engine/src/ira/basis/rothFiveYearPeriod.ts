import type { RothBasisState } from './rothOrdering.ts';

/**
 * Starts a pool's five-year period with its first contribution or conversion. Before the end of
 * that period, earnings are taxed at any age. A period that has begun or is not tracked stays as it
 * is.
 */
export function startRothFiveYearPeriod(state: RothBasisState, year: number): void {
  if (state.fiveYearPeriodStartYear === null) state.fiveYearPeriodStartYear = year;
}

/**
 * The first year of the five-year period after a surviving spouse made an inherited Roth IRA their
 * own: the earlier of the decedent's first year and the spouse's (Treas. Reg. § 1.408A-6, A-7).
 * Undefined if the spouse's period is not tracked.
 */
export function rothFiveYearPeriodAfterTreatAsOwn(
  ownStart: RothBasisState['fiveYearPeriodStartYear'],
  decedentFirstYear: number,
): number | undefined {
  if (ownStart === undefined) return undefined;
  return Math.min(ownStart ?? decedentFirstYear, decedentFirstYear);
}
