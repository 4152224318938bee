import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { AUDIT_LEDGER_FILENAME } from '../auditLedger/auditLedgerOpen.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { pauseBackend } from '../restore/pausedBackend.ts';
import {
  createNodeOffboardingFiles,
  type DeletionJournalFile,
  deletionJournalIn,
  type OffboardingFiles,
} from './deletionJournal.ts';

export interface OffboardingServices {
  readonly library: LiveLibrary;
  readonly files: OffboardingFiles;
  readonly journalFile: DeletionJournalFile;
}

export function offboardingServices(
  library: LiveLibrary,
  files = createNodeOffboardingFiles(),
): OffboardingServices {
  return { library, files, journalFile: deletionJournalIn(library.userDataFolder, files) };
}

/**
 * Returns the audit ledger, and never creates one. Null if there is none or it cannot be opened.
 */
export function existingLedger(library: LiveLibrary) {
  return hasLedger(library) ? library.auditLedger.getOrMakeAuditLedger() : null;
}

export function hasLedger({ userDataFolder }: LiveLibrary): boolean {
  return existsSync(join(userDataFolder, AUDIT_LEDGER_FILENAME));
}

/**
 * Runs `work` while exports, restores, the backend and all other writers are kept out of the
 * library, so that its records can be deleted.
 */
export async function holdLibrary<Answer>(
  { exportMutex, keyCustody, writeExclusion, userDataFolder }: LiveLibrary,
  work: () => Promise<Answer>,
): Promise<Answer> {
  await using held = new AsyncDisposableStack();
  // Waits for exports, because their open connections could keep the library's files from being
  // deleted.
  held.defer(await exportMutex.acquire());
  return await keyCustody.exclusive(async () => {
    held.defer(await writeExclusion.acquire());
    held.defer(await pauseBackend(userDataFolder));
    return await work();
  });
}
