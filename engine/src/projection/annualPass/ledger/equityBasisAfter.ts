import type { BalanceRow } from '../passState.ts';

/** What is left of the cost of vested shares when some of them are sold. */
export function equityBasisAfter({ balance, costBasis }: BalanceRow, sold: number): number {
  return Math.max(0, costBasis - Math.min(sold, (sold / balance) * costBasis));
}
