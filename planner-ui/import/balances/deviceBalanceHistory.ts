import {
  type BalanceHistory,
  isManualMapping,
  isSnapshot,
} from '#engine/imports/balanceHistory.ts';
import { answerOf, windowDatabase } from '../../plans/windowDatabase.ts';
import { type BalanceHistoryStore, NO_BALANCE_HISTORY } from './refreshHistory.ts';

const DB_NAME = 'corvanta.refresh-history';
const DB_VERSION = 1;
const SNAPSHOTS_STORE = 'snapshots';
const MAPPINGS_STORE = 'mappings';

const db = windowDatabase(DB_NAME, DB_VERSION, (database) => {
  database.createObjectStore(SNAPSHOTS_STORE, { keyPath: 'id' });
  database.createObjectStore(MAPPINGS_STORE, { keyPath: ['planId', 'normalizedBrokerLabel'] });
});

/** The balance history of plans stored in the browser. A client library stores its own. */
export const deviceBalanceHistory: BalanceHistoryStore = {
  load: async (planId) => historyIn(await openStores('readonly'), planId),

  async change(planId, edit) {
    const stores = await openStores('readwrite');
    const before = await historyIn(stores, planId);
    const after = edit(before);
    await Promise.all([
      replaceRecords(stores.snapshots, before.snapshots, after.snapshots, ({ id }) => id),
      replaceRecords(stores.mappings, before.mappings, after.mappings, (mapping) => [
        mapping.planId,
        mapping.normalizedBrokerLabel,
      ]),
    ]);
  },
};

/** Deletes the history of a plan that is deleted from the browser's storage. */
export async function forgetBalanceHistory(planId: string): Promise<void> {
  await deviceBalanceHistory.change(planId, () => NO_BALANCE_HISTORY);
}

async function openStores(mode: IDBTransactionMode) {
  const transaction = (await db()).transaction([SNAPSHOTS_STORE, MAPPINGS_STORE], mode);
  return {
    snapshots: transaction.objectStore(SNAPSHOTS_STORE),
    mappings: transaction.objectStore(MAPPINGS_STORE),
  };
}

/**
 * Reads a plan's balance history. Leaves out records of an unknown form, which stay in the
 * database.
 */
async function historyIn(
  stores: Awaited<ReturnType<typeof openStores>>,
  planId: string,
): Promise<BalanceHistory> {
  const [snapshots, mappings] = await Promise.all([
    answerOf<unknown[]>(stores.snapshots.getAll()),
    answerOf<unknown[]>(stores.mappings.getAll()),
  ]);
  const isOfPlan = (record: { readonly planId: string }) => record.planId === planId;
  return {
    snapshots: snapshots.filter(isSnapshot).filter(isOfPlan),
    mappings: mappings.filter(isManualMapping).filter(isOfPlan),
  };
}

async function replaceRecords<Kept>(
  store: IDBObjectStore,
  before: readonly Kept[],
  after: readonly Kept[],
  keyOf: (record: Kept) => IDBValidKey,
): Promise<void> {
  const gone = before.filter((record) => !after.includes(record));
  const added = after.filter((record) => !before.includes(record));
  await Promise.all(gone.map((record) => answerOf(store.delete(keyOf(record)))));
  await Promise.all(added.map((record) => answerOf(store.put(record))));
}
