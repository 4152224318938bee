import type { OffboardingScope } from '#window-bridge/library/offboardingApi.ts';
import { isLibraryBusinessEmpty } from '../archiveStores/clientBoundCounts.ts';
import { LIBRARY_TABLES } from '../library/database/librarySchema.ts';
import { hasRow } from '../library/database/recordTable.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { LIBRARY_META_KEYS, PLAINTEXT_META_KEYS } from '../sealedDatabase/libraryMeta.ts';
import type { DeletionIntentJournal } from './deletionJournal.ts';

/**
 * Deletes a client, or all records of the firm, in one transaction, so that a failure deletes
 * nothing.
 */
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

/**
 * Returns the phase that a deletion has really reached. The program may have ended after it deleted
 * the records, but before the journal said so.
 */
export function reconcileDeletionPhase(
  { phase, scope }: DeletionIntentJournal,
  store: LibraryStore,
): DeletionIntentJournal['phase'] {
  return phase === 'intent' && isDeletedFromLibrary(store, scope) ? 'library-deleted' : phase;
}

/**
 * Deletes everything except the unencrypted metadata and the value that checks the key. Without
 * them, the library could not be opened read-only.
 */
function deleteAll({ db, stmt }: LibraryStore): void {
  // Records may refer to earlier ones of the same table, and are deleted in any order.
  db.exec('PRAGMA defer_foreign_keys = ON');
  // `LIBRARY_TABLES` lists each table after those that it refers to.
  for (const table of Object.keys(LIBRARY_TABLES).reverse()) stmt(`DELETE FROM ${table}`).run();
  const kept = [...PLAINTEXT_META_KEYS, LIBRARY_META_KEYS.keyCheck];
  stmt(`DELETE FROM meta WHERE key NOT IN (${kept.map(() => '?').join()})`).run(...kept);
}
