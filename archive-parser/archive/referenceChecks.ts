import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import { CompleteExportError } from './exportFailure.ts';
import { ARCHIVE_STORES, type ArchiveStore, recordIdOf, type StoreId } from './stores.ts';

/**
 * Returns a function that checks the records of an archive one by one, in the order of
 * `ARCHIVE_STORES`. This order puts each record after those that it needs. The function throws if
 * one of these is missing, or if two records of a store with `hasDistinctIds` have the same id.
 */
export function createReferenceCheck() {
  const known = new Map<StoreId, Set<string>>();
  return (storeId: StoreId, record: JsonRecord): void => {
    const store: ArchiveStore<StoreId> = ARCHIVE_STORES[storeId];
    for (const { to, id, needed } of store.references?.(record) ?? []) {
      if (needed && !known.get(to)?.has(id)) {
        throw new CompleteExportError('reference_missing', { storeId });
      }
    }
    const ids = known.get(storeId) ?? new Set();
    known.set(storeId, ids);
    const id = recordIdOf(record);
    if (store.hasDistinctIds && ids.has(id)) {
      throw new CompleteExportError('schema_invalid', { storeId });
    }
    ids.add(id);
    if (store.alias) ids.add(store.alias(record));
  };
}
