import { DECISION_NEUTRAL_TOLERANCE_DOLLARS } from '../projection/constants.ts';
import { lastFundedYear } from '../projection/moneyLasts.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';

/**
 * What a household has of its money during its lifetime. No schedule may lower it: taxes on
 * conversions shrink the balance, so that some spending policies spend less, and emptied IRAs give
 * nothing to charity. What is saved that way would look like a gain for the heirs.
 */
export interface LivingStandard {
  readonly lastFundedYear: number;
  /** Over all years, in today's dollars. */
  readonly spentAndGiven: number;
}

export const livingStandardOf = (result: ProjectionResult): LivingStandard => ({
  lastFundedYear: lastFundedYear(result),
  // Without costs such as Medicare premiums: if conversions raise them, that is no gain.
  spentAndGiven: result.years.reduce(
    (sum, { expenses, qcd, inflationScale }) =>
      sum + (expenses.baseSpending + expenses.oneTimeGoals + qcd) / inflationScale,
    0,
  ),
});

export function keepsLivingStandard(result: ProjectionResult, standard: LivingStandard): boolean {
  const kept = livingStandardOf(result);
  return (
    kept.lastFundedYear >= standard.lastFundedYear &&
    kept.spentAndGiven >= standard.spentAndGiven - DECISION_NEUTRAL_TOLERANCE_DOLLARS
  );
}
