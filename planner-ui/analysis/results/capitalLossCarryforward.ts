import type { YearResult } from '#engine/projection/yearResult.ts';

/** In dollars. Smaller amounts are rounding errors and do not count as activity. */
export const ACTIVITY_THRESHOLD = 0.5;

type CarryforwardYear = Pick<
  YearResult,
  | 'year'
  | 'capitalLossUsedAgainstGains'
  | 'capitalLossUsedAgainstOrdinary'
  | 'capitalLossCarryforwardRemaining'
>;

export function hasCapitalLossCarryforward(
  openingCarryforward: number,
  years: readonly CarryforwardYear[],
): boolean {
  return (
    openingCarryforward > 0 ||
    years.some((year) => year.capitalLossCarryforwardRemaining > ACTIVITY_THRESHOLD)
  );
}

/**
 * The first year in which capital losses are used or left over. Null if none are ever carried
 * forward.
 */
export function capitalLossCarryforwardHighlight<Year extends CarryforwardYear>(
  openingCarryforward: number,
  years: readonly Year[],
): Year | null {
  if (!hasCapitalLossCarryforward(openingCarryforward, years)) return null;
  const active = years.find((year) =>
    [
      year.capitalLossUsedAgainstGains,
      year.capitalLossUsedAgainstOrdinary,
      year.capitalLossCarryforwardRemaining,
    ].some((amount) => amount > ACTIVITY_THRESHOLD),
  );
  return active ?? (openingCarryforward > 0 ? (years[0] ?? null) : null);
}
