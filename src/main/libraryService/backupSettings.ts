import { mkdir, realpath } from 'node:fs/promises';
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  type BackupSettings,
  normalizeBackupSettings,
} from '#archive-parser/records/firm/backupSettingsRules.ts';
import { backupSettingsChannels } from '#window-bridge/library/completeBackupsApi.ts';
import {
  backupSettingsOf,
  isWritableDir,
  nextBackupDestination,
} from '../export/backupDestination.ts';
import { listLocalBackups, loadLocalBackup, writeLibraryBackup } from '../export/localBackups.ts';
import { chooseFolder } from '../files/chosenFile.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { getPrimaryWindow } from '../windows/registry.ts';
import { defineHandlers } from './defineHandlers.ts';
import { refuseFailures, type WholeLibraryContext } from './wholeLibrary.ts';

export function registerBackupSettingsHandlers(context: WholeLibraryContext): void {
  const { library } = context;
  const backupFolder = async () => (await nextBackupDestination(library)).dir;

  const failureCode = 'library-firm-settings-failed';
  defineHandlers(context, backupSettingsChannels, { failureCode }, (store) => ({
    getBackupSettings: () => answer(backupSettingsOf(store)),
    setBackupSettings(input) {
      // The folder can only be changed through a dialog. Otherwise a page could make the program
      // write files anywhere.
      const { customDir } = backupSettingsOf(store);
      return answer(store.setBackupSettings({ ...normalizeBackupSettings(input), customDir }));
    },
    chooseBackupFolder: () =>
      refuseFailures(library, 'backup-folder-choose-failed', () =>
        chooseBackupFolder(context, store),
      ),
    async writeLibraryBackup(content) {
      const { retentionCount } = backupSettingsOf(store);
      return writeLibraryBackup(await backupFolder(), content, new Date(), retentionCount);
    },
    listLocalBackups: async () => listLocalBackups(await backupFolder()),
    async loadLocalBackup(token) {
      const loaded = loadLocalBackup(await backupFolder(), token);
      return loaded.ok ? { ok: true, content: loaded.value } : loaded;
    },
  }));
}

async function chooseBackupFolder(
  { dialogs }: WholeLibraryContext,
  store: LibraryStore,
): Promise<Answer<BackupSettings>> {
  const chosen = await chooseFolder(getPrimaryWindow(), dialogs, 'Choose a backup folder');
  if (chosen === null) return refuse('canceled');
  const customDir = await madeFolder(chosen);
  if (customDir === null || !(await isWritableDir(customDir))) return refuse('not_writable');
  const settings = { ...backupSettingsOf(store), destination: 'custom', customDir };
  return answer(store.setBackupSettings(settings));
}

/**
 * Creates the folder if necessary. Returns its path without symbolic links, because no backup can
 * be written below a link. Null if that fails.
 */
async function madeFolder(path: string): Promise<string | null> {
  try {
    await mkdir(path, { recursive: true });
    return await realpath(path);
  } catch {
    return null;
  }
}
