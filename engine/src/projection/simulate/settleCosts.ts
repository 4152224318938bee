import type { PassState } from '../annualPass/passState.ts';
import type { FundingEvaluation } from './yearFunding.ts';

/**
 * Adds the costs that are known only after a year is funded: the health premium after its credit,
 * and the change of an amortized lifestyle.
 */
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
