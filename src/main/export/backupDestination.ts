import { mkdtemp, realpath, rmdir } from 'node:fs/promises';
import { join } from 'node:path';
import {
  type BackupSettings,
  resolveBackupDestination,
} from '#archive-parser/records/backupSettingsRules.ts';

export type BackupDestination = ReturnType<typeof resolveBackupDestination>;

/** Where a backup goes now. `appDataBackupDir` is the program's own folder for them. */
export async function backupDestination(
  settings: BackupSettings,
  appDataBackupDir: string,
): Promise<BackupDestination> {
  const chosen = settings.customDir;
  // No archive is written below a link, and a folder that moved to another disk may be one by now.
  const customDir = chosen && (await realpath(chosen).catch(() => chosen));
  const isCustomWritable = customDir !== null && (await isWritableDir(customDir));
  return resolveBackupDestination(
    { ...settings, customDir },
    appDataBackupDir,
    () => isCustomWritable,
  );
}

/** Only a try tells: what its rights allow, a disk may still refuse. */
export async function isWritableDir(dir: string): Promise<boolean> {
  try {
    await rmdir(await mkdtemp(join(dir, '.kestrix-')));
    return true;
  } catch {
    return false;
  }
}
