import { readBalanceHistory } from '#engine/imports/balanceHistory.ts';
import { BALANCE_HISTORY_META_PREFIX } from '../../sealedDatabase/libraryMeta.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { valueBesidePlan } from './besidePlan.ts';

/**
 * Stores which balances of a plan were replaced from brokers' files, and which of its accounts
 * somebody chose for the account names in these files. All this is encrypted, because it names
 * clients' accounts and amounts.
 */
export function balanceHistoryStore(port: StorePort) {
  const histories = valueBesidePlan(port, BALANCE_HISTORY_META_PREFIX, {
    read: readBalanceHistory,
    unreadable: 'invalid balance history',
  });
  return { loadBalanceHistory: histories.load, keepBalanceHistory: histories.keep };
}
