import { readBalanceHistory } from '#engine/imports/balanceHistory.ts';
import { BALANCE_HISTORY_META_PREFIX } from '../../sealedDatabase/libraryMeta.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { valueBesidePlan } from './besidePlan.ts';

/** Which balances brokers' files have replaced: they name accounts and amounts of clients. */
export function balanceHistoryStore(port: StorePort) {
  const histories = valueBesidePlan(port, BALANCE_HISTORY_META_PREFIX, {
    read: readBalanceHistory,
    unreadable: 'invalid balance history',
  });
  return { loadBalanceHistory: histories.load, keepBalanceHistory: histories.keep };
}
