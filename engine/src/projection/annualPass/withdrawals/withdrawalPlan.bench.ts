/*
 * Times `draw` alone, because the accounts and both instances are built once, outside the measured
 * functions. Reusing an instance is sound, since each draw starts by resetting its amounts and
 * available balances.
 */
import type { BalanceRow } from '../passState.ts';
import { YearWithdrawals } from './yearWithdrawals.ts';

const types = ['cash', 'taxable', 'taxable', 'traditional', 'traditional', 'roth', 'hsa'];
const states = types.map((type, index) => ({
  account: { id: `${index}`, type },
  balance: 50_000,
  costBasis: 30_000,
})) as unknown as BalanceRow[];
const yearOf = (mode: 'sequential' | 'proportional') =>
  new YearWithdrawals({ states, strategy: { mode }, year: 2030, liquidReservePlanDollars: 20_000 });
const sequential = yearOf('sequential');
const proportional = yearOf('proportional');

/**
 * In sequence, 160,000 empties what cash and taxable accounts may give, 130,000 after the reserve,
 * and reaches a traditional account.
 */
export const benches = {
  'withdrawals for a need, account by account': () => sequential.draw(160_000),
  'withdrawals for a need, from all accounts': () => proportional.draw(160_000),
};
