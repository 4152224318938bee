import type { OffboardingScope } from '#window-bridge/library/offboardingApi.ts';
import { countClientBoundByStore } from '../archiveStores/clientBoundCounts.ts';
import type { LibraryStore } from '../library/libraryStore.ts';

/**
 * Counts the records of the client, or of all clients, in each store. A scan or a migration batch
 * of several clients counts once for each of them. Deleting only one of them keeps the scan or
 * batch, unless it is unreadable.
 */
export function clientBoundTotals(
  store: LibraryStore,
  scope: OffboardingScope,
): Readonly<Record<string, number>> {
  if (scope.kind === 'client') return countClientBoundByStore(store, scope.clientId);
  const totals: Record<string, number> = {};
  for (const { id } of store.rows<{ id: string }>('SELECT id FROM clients')) {
    for (const [storeId, count] of Object.entries(countClientBoundByStore(store, id))) {
      totals[storeId] = (totals[storeId] ?? 0) + count;
    }
  }
  return totals;
}
