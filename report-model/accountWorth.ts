import type { ReportBlocks } from './reportBlocks.ts';

type AccountRow = ReportBlocks['accounts']['rows'][number];

/** What an account adds to all that a household owns. Null where it has no balance and only pays. */
export function accountWorth({ type, balance }: Pick<AccountRow, 'type' | 'balance'>) {
  if (type === 'pension' || type === 'annuity') return null;
  return type === 'debt' ? -balance : balance;
}
