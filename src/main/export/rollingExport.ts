import { randomUUID } from 'node:crypto';
import { mkdtemp, rmdir } from 'node:fs/promises';
import { join } from 'node:path';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import {
  type BackupSettings,
  resolveBackupDestination,
} from '#archive-parser/records/backupSettingsRules.ts';
import { rollingCompleteFileName } from './backupNames.ts';
import { type CompleteBackupState, stateAfterExport, updateBackupState } from './backupState.ts';
import type { CompleteExportReceipt } from './exportLibrary.ts';

export interface RollingExportServices {
  readonly userDataFolder: string;
  readonly settings: BackupSettings;
  /** The program's own folder for backups. */
  readonly appDataBackupDir: string;
  createExport(destinationPath: string): Promise<CompleteExportReceipt>;
  /** Removes what are too many backups by now, and answers with what went wrong. */
  prune(folder: string, newName: string): Promise<CompleteBackupState['lastWarningCode']>;
}

/** Adds an archive to the backup folder. Nobody waits for it, so the backup state tells how it went. */
export async function runRollingCompleteExport({
  userDataFolder,
  settings,
  appDataBackupDir,
  createExport,
  prune,
}: RollingExportServices): Promise<void> {
  const { customDir } = settings;
  const isCustomWritable = customDir !== null && (await isWritableDir(customDir));
  const { dir, kind, fallbackUsed } = resolveBackupDestination(
    settings,
    appDataBackupDir,
    () => isCustomWritable,
  );
  const destination = { lastDestinationKind: kind, fallbackUsed };
  const name = rollingCompleteFileName(new Date(), randomUUID());
  try {
    const receipt = await createExport(join(dir, name));
    // The archive is good, whatever becomes of the older ones.
    const lastWarningCode = await prune(dir, name).catch(() => 'retention_cleanup_failed' as const);
    updateBackupState(userDataFolder, {
      ...destination,
      ...stateAfterExport(receipt),
      lastWarningCode,
    });
  } catch (error) {
    updateBackupState(userDataFolder, {
      ...destination,
      lastVerificationStatus: 'failed',
      lastExportFailure: failureOf(error),
    });
  }
}

/** Only a try tells: what its rights allow, a disk may still refuse. */
async function isWritableDir(dir: string): Promise<boolean> {
  try {
    await rmdir(await mkdtemp(join(dir, '.kestrix-')));
    return true;
  } catch {
    return false;
  }
}

function failureOf(error: unknown): CompleteBackupState['lastExportFailure'] {
  if (!(error instanceof CompleteExportError)) {
    return { code: 'storage_error', storeId: null, recordId: null };
  }
  const { code, storeId, detail } = error;
  const recordId = detail?.['recordId'];
  return {
    code,
    storeId: storeId ?? null,
    recordId: typeof recordId === 'string' ? recordId : null,
  };
}
