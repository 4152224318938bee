import type { YearIncome } from '../yearIncome.ts';

/**
 * The lifestyle of a household whose spending follows from its portfolio: the portfolio's payment
 * and lasting income. Wages and other receipts pay the year's other costs, and what they leave is
 * saved. If they are not enough for these costs, the lifestyle is reduced, but not below 0.
 */
export function amortizedLifestyle(
  payment: number,
  { incomes, propertySaleProceedsTotal }: Pick<YearIncome, 'incomes' | 'propertySaleProceedsTotal'>,
  otherCosts: number,
): number {
  const lasting = incomes.socialSecurity + incomes.pension + incomes.annuity + incomes.tipsLadder;
  const receipts = incomes.wages + incomes.recurring + incomes.oneTime + propertySaleProceedsTotal;
  return Math.max(0, payment + lasting - Math.max(0, otherCosts - receipts));
}
