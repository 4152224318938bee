import { join } from 'node:path';
import { LIBRARY_DB_FILENAME } from './database/libraryCore.ts';
import { openLibraryStore } from './libraryStore.ts';
import type { LiveLibrary } from './liveLibrary.ts';

/** Also after a restore or an offboarding, which has put other files there. */
export function openStoreWithUnsealedKey(library: LiveLibrary, key: Uint8Array): void {
  const { userDataFolder, writeExclusion, auditLedger } = library;
  const file = join(userDataFolder, LIBRARY_DB_FILENAME);
  library.store = openLibraryStore({ file, key, writeExclusion, logger: library });
  library.openStatus = { ok: true };
  auditLedger.configureAuditLedger(key);
}

/** Before somebody replaces its files. */
export function closeLibrary(library: LiveLibrary): void {
  const { store, auditLedger } = library;
  library.store = null;
  // Without a key, nobody opens it again meanwhile.
  auditLedger.configureAuditLedger(null);
  store?.close();
}
