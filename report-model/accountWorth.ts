import type { ReportBlocks } from './reportBlocks.ts';

type AccountRow = ReportBlocks['accounts']['rows'][number];

/**
 * What an account adds to the household's net worth, negative for a debt. Null for pensions and
 * annuities, which pay but have no balance.
 */
export function accountWorth({ type, balance }: Pick<AccountRow, 'type' | 'balance'>) {
  if (type === 'pension' || type === 'annuity') return null;
  return type === 'debt' ? -balance : balance;
}
