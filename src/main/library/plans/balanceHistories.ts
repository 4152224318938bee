import { readBalanceHistory } from '#engine/imports/balanceHistory.ts';
import { BALANCE_HISTORY_META_PREFIX } from '../../sealedDatabase/libraryMeta.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { valueBesidePlan } from './besidePlan.ts';

/**
 * Stores which balances of a plan were replaced from brokers' files. They are in the encrypted
 * library because they name clients' accounts and amounts.
 */
export function balanceHistoryStore(port: StorePort) {
  const histories = valueBesidePlan(port, BALANCE_HISTORY_META_PREFIX, {
    read: readBalanceHistory,
    unreadable: 'invalid balance history',
  });
  return { loadBalanceHistory: histories.load, keepBalanceHistory: histories.keep };
}
