import type { OffboardingScope } from '#window-bridge/library/offboardingApi.ts';
import { isLibraryBusinessEmpty } from '../archiveStores/clientBoundCounts.ts';
import { LIBRARY_TABLES } from '../library/database/librarySchema.ts';
import { hasRow } from '../library/database/recordTable.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { LIBRARY_META_KEYS, PLAINTEXT_META_KEYS } from '../sealedDatabase/libraryMeta.ts';
import type { DeletionIntentJournal } from './deletionJournal.ts';

/** All at once, or nothing. */
export function deleteFromLibrary(store: LibraryStore, scope: OffboardingScope): void {
  store.transact(() => {
    if (scope.kind === 'client') store.cascadeDeleteClient(scope.clientId);
    else deleteAll(store);
  });
}

export function isDeletedFromLibrary(store: LibraryStore, scope: OffboardingScope): boolean {
  return scope.kind === 'client'
    ? !hasRow(store, 'clients', scope.clientId)
    : isLibraryBusinessEmpty(store);
}

/** The program may have ended between a deletion and the journal that tells of it. */
export function reconcileDeletionPhase(
  { phase, scope }: DeletionIntentJournal,
  store: LibraryStore,
): DeletionIntentJournal['phase'] {
  return phase === 'intent' && isDeletedFromLibrary(store, scope) ? 'library-deleted' : phase;
}

/** What tells the library's version and key stays, so that it still opens. */
function deleteAll({ db, stmt }: LibraryStore): void {
  // Records name those before them, in any order.
  db.exec('PRAGMA defer_foreign_keys = ON');
  // Each table stands behind those that it refers to.
  for (const table of Object.keys(LIBRARY_TABLES).reverse()) stmt(`DELETE FROM ${table}`).run();
  const kept = [...PLAINTEXT_META_KEYS, LIBRARY_META_KEYS.keyCheck];
  stmt(`DELETE FROM meta WHERE key NOT IN (${kept.map(() => '?').join()})`).run(...kept);
}
