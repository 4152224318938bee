import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import {
  AUDIT_LEDGER_FILENAME,
  AuditLedgerDesktopMigrationRequiredError,
  openLedgerConnection,
} from '../auditLedger/auditLedgerOpen.ts';
import { readExistingDataKey, writeDataKeyWrapperExclusive } from '../keys/dataKeyCustody.ts';
import { KeyWrapperError, unsealDataKeyFile } from '../keys/keyWrapper.ts';
import type { RecordCodec } from '../keys/sealedDocument.ts';
import {
  ACTIVATION_JOURNAL_FILENAME,
  LIBRARY_DB_FILENAME,
  openLibraryCore,
} from '../library/database/libraryCore.ts';
import { LibraryDesktopMigrationRequiredError } from '../library/database/schemaMigration.ts';
import { removeAbandonedStaging } from './abandonedStaging.ts';
import type { StagedKeys } from './activateStaging.ts';
import {
  type ActivationOutcome,
  type ActivationServices,
  recoverActivationJournal,
} from './activationRecovery.ts';
import { createNodeRestoreFileAccess } from './restoreFiles.ts';
import { buildRestoreFailureReceipt, persistRestoreFailureReceipt } from './restoreReceipts.ts';
import { cleanupArchiveAdmissionSpoolRoot, restoreSpoolRoot } from './spoolFolders.ts';

export function liveActivationServices(
  codec: RecordCodec,
  folder: string,
): ActivationServices & { readonly keys: StagedKeys } {
  return {
    files: createNodeRestoreFileAccess(),
    journalPath: join(folder, ACTIVATION_JOURNAL_FILENAME),
    checkLiveFiles: () => checkLiveFiles(codec, folder),
    keys: {
      write: (key, path) => writeDataKeyWrapperExclusive(codec, key, path),
      read: async (path) => (await unsealDataKeyFile(codec, path)).key,
    },
  };
}

/**
 * Has to run before the library is opened. Ends an interrupted restore, and deletes files that
 * other restores have left behind. If it returns `blocked`, the library must stay closed.
 */
export async function recoverActivationJournalAtStartup(
  codec: RecordCodec,
  folder: string,
  appVersion: string,
  now = new Date(),
): Promise<ActivationOutcome | 'absent'> {
  const outcome = await recoverActivationJournal(liveActivationServices(codec, folder));
  if (outcome === 'blocked') return outcome;
  try {
    cleanupArchiveAdmissionSpoolRoot(restoreSpoolRoot(folder));
    removeAbandonedStaging(folder);
    if (outcome === 'rolled-back') {
      const at = now.toISOString();
      persistRestoreFailureReceipt(
        folder,
        buildRestoreFailureReceipt({
          reason: 'activation_failed',
          startedAtUtc: at,
          failedAtUtc: at,
          destinationAppVersion: appVersion,
        }),
      );
    }
  } catch {
    // The library can be opened even if the cleanup or the receipt has failed.
  }
  return outcome;
}

async function checkLiveFiles(codec: RecordCodec, folder: string): Promise<void> {
  const key = await readExistingDataKey(codec, folder).catch((error: unknown) => {
    // A key store that does not answer says nothing about the files.
    const isSilent = error instanceof KeyWrapperError && error.code === 'unavailable';
    throw isSilent ? new CompleteExportError('activation_recovery_blocked') : error;
  });
  try {
    openToRead(() =>
      openLibraryCore({ file: join(folder, LIBRARY_DB_FILENAME), key, readOnly: true }),
    );
    const ledgerFile = join(folder, AUDIT_LEDGER_FILENAME);
    if (existsSync(ledgerFile)) {
      openToRead(() => openLedgerConnection({ file: ledgerFile, key, readOnly: true }));
    }
  } finally {
    key.fill(0);
  }
}

function openToRead(open: () => { close(): void }): void {
  try {
    open().close();
  } catch (error) {
    // A file of an older version is not damaged. It is upgraded when the library is opened.
    const isOlder =
      (error instanceof LibraryDesktopMigrationRequiredError && error.foundVersion > 0) ||
      error instanceof AuditLedgerDesktopMigrationRequiredError;
    if (!isOlder) throw error;
  }
}
