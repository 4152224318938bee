import type { BackupStatus } from '#window-bridge/library/completeBackupsApi.ts';
import { LIBRARY_TABLES } from '../library/database/librarySchema.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { PLAN_DRAFT_META_PREFIX } from '../sealedDatabase/libraryMeta.ts';
import { nextBackupDestination } from './backupDestination.ts';
import { type CompleteBackupState, loadBackupState } from './backupState.ts';

/** How the backups stand. Also where the library is closed: then its own settings are not known. */
export async function backupStatusOf(library: LiveLibrary): Promise<BackupStatus> {
  const state = loadBackupState(library.userDataFolder);
  const { dir: folder, fallbackUsed } = await nextBackupDestination(library);
  const failure = state.lastExportFailure;
  const lastExportFailure = failure && { ...failure, clientName: ownerOf(library.store, failure) };
  return { ...state, folder, fallbackUsed, lastExportFailure };
}

type ExportFailure = NonNullable<CompleteBackupState['lastExportFailure']>;

/** The name of the client to whom the unreadable record belongs. */
function ownerOf(
  library: LibraryStore | null,
  { storeId, recordId }: ExportFailure,
): string | null {
  if (!library || !storeId || !recordId) return null;
  const row = library.getClientRow(clientIdOf(library, storeId, recordId) ?? '');
  const client = row && library.toClient(row);
  return client && !client.corrupted ? client.name : null;
}

/** By what stands beside the sealed cells. */
function clientIdOf(library: LibraryStore, storeId: string, recordId: string): string | undefined {
  if (storeId === 'clients') return recordId;
  // A packet is known by its plan, and what a plan was last edited to as well.
  if (storeId === 'packet-configs') return library.getPlanClientId(recordId);
  if (recordId.startsWith(PLAN_DRAFT_META_PREFIX)) {
    return library.getPlanClientId(recordId.slice(PLAN_DRAFT_META_PREFIX.length));
  }
  const table = storeId.replaceAll('-', '_');
  if (!Object.hasOwn(LIBRARY_TABLES, table)) return undefined;
  const row = library.row<{ client_id?: string; plan_id?: string }>(
    `SELECT * FROM ${table} WHERE id = ?`,
    recordId,
  );
  return row?.client_id ?? library.getPlanClientId(row?.plan_id ?? '');
}
