import { DECISION_NEUTRAL_TOLERANCE_DOLLARS } from '../projection/constants.ts';
import { lastFundedYear } from '../projection/moneyLasts.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';

/**
 * What a household has of its money while it lives. No schedule may lower it: the tax on conversions can
 * make spending follow a smaller balance, and emptied IRAs give nothing to charity. What is saved that way
 * would pass for a gain of the heirs.
 */
export interface LivingStandard {
  readonly lastFundedYear: number;
  /** Over all years, in today's dollars. */
  readonly spentAndGiven: number;
}

export const livingStandardOf = (result: ProjectionResult): LivingStandard => ({
  lastFundedYear: lastFundedYear(result),
  // Not what has to be paid: conversions raise premiums, too.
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
