import { packForYear } from './packForYear.ts';

/** The federal income-tax rates of a year in percent, ascending. */
export function publishedBracketRatesPct(year: number): number[] {
  const { single, marriedFilingJointly } = packForYear(year).pack.federalTax.brackets;
  const rates = new Set([...single, ...marriedFilingJointly].map((bracket) => bracket.ratePct));
  return [...rates].sort((a, b) => a - b);
}
