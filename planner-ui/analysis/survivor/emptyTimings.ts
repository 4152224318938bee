import type { SurvivorTimingRow } from '#engine/decisions/survivorTransition.ts';

/** Separates the timings that have something to show from those that have nothing. */
export function partitionByContent(rows: readonly SurvivorTimingRow[]): {
  readonly live: readonly SurvivorTimingRow[];
  readonly degenerate: readonly SurvivorTimingRow[];
} {
  const { live = [], degenerate = [] } = Object.groupBy(rows, (row) =>
    isDegenerateTiming(row) ? 'degenerate' : 'live',
  );
  return { live, degenerate };
}

/**
 * Whether a timing has nothing to show: all its figures are about zero, and the death causes no new
 * shortfall.
 */
function isDegenerateTiming(row: SurvivorTimingRow): boolean {
  const { lastJointYear, firstSurvivorYear } = row;
  const figures = [
    row.ssBeforeDeath,
    row.ssAfterDeath,
    lastJointYear.tax,
    firstSurvivorYear.tax,
    lastJointYear.magi,
    firstSurvivorYear.magi,
    row.minSurvivorInvestable,
    row.ssa44PremiumSavings,
    row.baseEndingAfterTaxEstate,
    row.baseLifetimeTax,
  ];
  const wasShortBefore = lastJointYear.requiredShortfall > NEXT_TO_NOTHING;
  return (
    figures.every((figure) => Math.abs(figure) < NEXT_TO_NOTHING) &&
    (row.survivorShortfallYears === 0 || wasShortBefore)
  );
}

const NEXT_TO_NOTHING = 0.5;
