import { existsSync, realpathSync } from 'node:fs';
import { mkdtemp, realpath, rmdir } from 'node:fs/promises';
import { join } from 'node:path';
import {
  type BackupSettings,
  normalizeBackupSettings,
  resolveBackupDestination,
} from '#archive-parser/records/firm/backupSettingsRules.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { orNull } from '../sealedDatabase/corruptRecord.ts';

export type BackupDestination = ReturnType<typeof resolveBackupDestination>;

/** Where the next backup goes, as far as that can be told now. */
export function nextBackupDestination({
  store,
  userDataFolder,
}: Pick<LiveLibrary, 'store' | 'userDataFolder'>): Promise<BackupDestination> {
  return backupDestination(backupSettingsOf(store), appDataBackupDir(userDataFolder));
}

/** Damaged ones switch nothing off: the export that they stop says so. */
export function backupSettingsOf(store: LibraryStore | null): BackupSettings {
  return normalizeBackupSettings(store && orNull(() => store.getBackupSettings()));
}

/**
 * An archive cannot be written below a link. Some systems reach every home through one, and a person
 * may have put one here that leads to a larger disk.
 */
export function appDataBackupDir(userDataFolder: string): string {
  const dir = join(realpathSync(userDataFolder), 'backups');
  return existsSync(dir) ? realpathSync(dir) : dir;
}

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
