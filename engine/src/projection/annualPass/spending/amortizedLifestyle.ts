import type { YearIncome } from '../yearIncome.ts';

/**
 * What a household can live on if its spending follows from its portfolio: the portfolio's payment
 * and income that lasts. Wages and other receipts pay the year's other costs, and the rest of them
 * is saved. Costs that they do not cover reduce the lifestyle. Only when it is 0 do they use up
 * money for later years.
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
