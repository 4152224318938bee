import type { YearIncome } from '../yearIncome.ts';

/**
 * What a household that spends by its portfolio has to live on: what the portfolio pays, with income
 * that lasts. Wages and other receipts pay the year's other costs, and the rest of them is saved; what
 * they do not pay comes off the lifestyle, and never out of what later years are to live on.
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
