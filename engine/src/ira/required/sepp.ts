import type { ParameterPack } from '../../params/lawPack.ts';
import { singleLifeExpectancyYears } from '../../params/lookups.ts';

/** Notice 2022-6 allows up to this rate even if 120 % of the federal mid-term rate is lower. */
export const SEPP_AMORTIZATION_RATE_PCT = 5;

/**
 * The year's payment of a series of substantially equal periodic payments: IRC § 72(t)(2)(A)(iv).
 */
export function seppAnnualAmount(
  pack: ParameterPack,
  method: 'rmd' | 'amortization',
  balance: number,
  age: number,
  ratePct: number = SEPP_AMORTIZATION_RATE_PCT,
): number {
  if (balance <= 0) return 0;
  const years = singleLifeExpectancyYears(pack, age);
  const rate = ratePct / 100;
  if (method === 'rmd' || rate === 0) return balance / years;
  return (balance * rate) / (1 - (1 + rate) ** -years);
}
