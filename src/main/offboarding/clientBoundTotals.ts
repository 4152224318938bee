import type { OffboardingScope } from '#window-bridge/library/offboardingApi.ts';
import { countClientBoundByStore } from '../archiveStores/clientBoundCounts.ts';
import type { LibraryStore } from '../library/libraryStore.ts';

/** Counts, for each store, the clients' records that a deletion removes. */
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
