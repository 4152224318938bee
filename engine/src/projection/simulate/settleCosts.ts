import type { PassState } from '../annualPass/passState.ts';
import type { FundingEvaluation } from './yearFunding.ts';

/** Writes down the costs that are known once a year is funded: its health premium, and an amortized lifestyle. */
export function settleCosts(
  { healthcare, lifestyleChange }: Pick<FundingEvaluation, 'healthcare' | 'lifestyleChange'>,
  { expenses, scalars }: PassState,
): void {
  const premiumChange = healthcare - scalars.healthcare;
  scalars.healthcare += premiumChange;
  scalars.requiredSpendingBase += premiumChange;
  expenses.healthcare += premiumChange;
  expenses.requiredSpending += premiumChange;

  expenses.baseSpending += lifestyleChange;
  const change = premiumChange + lifestyleChange;
  scalars.targetSpendingBase += change;
  expenses.targetSpending += change;
  expenses.intendedSpending += change;
  expenses.total += change;
}
