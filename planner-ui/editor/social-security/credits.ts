import type { YearEarning } from '#engine/model/plan.ts';
import { quarterOfCoverageAmountForYearOrLatest } from '#engine/socialSecurity/seriesLookups.ts';

/** The credits required for a retirement benefit, also known as quarters of coverage. */
export const CREDITS_FOR_ELIGIBILITY = 40;

const MOST_CREDITS_A_YEAR = 4;

/**
 * The first year in which a year's total earnings decide the credits. Before, each quarter counted
 * by its own wages, which are not known, so earlier years are treated like this one.
 */
const FIRST_YEAR_OF_ANNUAL_CREDITS = 1978;

export interface CreditEstimate {
  readonly credits: number;
  readonly eligible: boolean;
  /** False if the user entered the number of credits. */
  readonly estimated: boolean;
}

export function estimateCredits(
  earnings: readonly YearEarning[] | null,
  override: number | null | undefined,
): CreditEstimate {
  const credits = override ?? Math.min(creditsFor(earnings ?? []), CREDITS_FOR_ELIGIBILITY);
  return {
    credits,
    eligible: credits >= CREDITS_FOR_ELIGIBILITY,
    estimated: override == null,
  };
}

function creditsFor(earnings: readonly YearEarning[]): number {
  const totals = new Map<number, number>();
  for (const { year, amount } of earnings) {
    totals.set(year, (totals.get(year) ?? 0) + Math.max(0, amount));
  }
  let credits = 0;
  for (const [year, amount] of totals) {
    const creditAmount = quarterOfCoverageAmountForYearOrLatest(
      Math.max(year, FIRST_YEAR_OF_ANNUAL_CREDITS),
    );
    credits += Math.min(Math.floor(amount / creditAmount), MOST_CREDITS_A_YEAR);
  }
  return credits;
}
