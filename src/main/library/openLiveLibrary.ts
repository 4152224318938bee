import { join } from 'node:path';
import { LIBRARY_DB_FILENAME } from './database/libraryCore.ts';
import { openLibraryStore } from './libraryStore.ts';
import type { LiveLibrary } from './liveLibrary.ts';

/** Opens the library at startup, and again after a restore or an offboarding has closed it. */
export function openStoreWithUnsealedKey(library: LiveLibrary, key: Uint8Array): void {
  const { userDataFolder, writeExclusion, auditLedger } = library;
  const file = join(userDataFolder, LIBRARY_DB_FILENAME);
  library.store = openLibraryStore({ file, key, writeExclusion, logger: library });
  library.openStatus = { ok: true };
  auditLedger.configureAuditLedger(key);
}

/** Closes the library and its audit ledger, for example before their files are replaced. */
export function closeLibrary(library: LiveLibrary): void {
  const { store, auditLedger } = library;
  library.store = null;
  // Without a key, this process cannot open the audit ledger.
  auditLedger.configureAuditLedger(null);
  store?.close();
}
