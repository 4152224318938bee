import type { MoneyLastsFigures } from '#engine/projection/moneyLasts.ts';

/** How long the money lasts: "full plan", "to 2046" or "short from 2026". */
export function moneyLastsValue(
  { depletionYear, lastFundedYear }: Pick<MoneyLastsFigures, 'depletionYear' | 'lastFundedYear'>,
  startYear: number,
): string {
  if (depletionYear === null) return 'full plan';
  return lastFundedYear < startYear ? `short from ${startYear}` : `to ${lastFundedYear}`;
}
