import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type { BackupSettings } from '#archive-parser/records/firm/backupSettingsRules.ts';
import { backupDestination } from './backupDestination.ts';
import { rollingCompleteFileName } from './backupNames.ts';
import {
  type CompleteBackupState,
  exportFailureOf,
  stateAfterExport,
  updateBackupState,
} from './backupState.ts';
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
  const { dir, kind, fallbackUsed } = await backupDestination(settings, appDataBackupDir);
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
      lastExportFailure: exportFailureOf(error),
    });
  }
}
