import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { completeBackupChannels } from '#window-bridge/library/completeBackupsApi.ts';
import { isLibraryBusinessEmpty } from '../archiveStores/clientBoundCounts.ts';
import { AUDIT_LEDGER_FILENAME } from '../auditLedger/auditLedgerOpen.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import type { RollingBackupService } from '../optionalServices.ts';
import { registerTeardown } from '../teardown.ts';
import { getPrimaryWindow } from '../windows/registry.ts';
import { tellPage } from '../windows/tellPage.ts';
import { appDataBackupDir, backupSettingsOf } from './backupDestination.ts';
import { loadBackupState } from './backupState.ts';
import type { GenerationPair } from './exportSnapshot.ts';
import { createCompleteExportFromStore } from './liveExport.ts';
import { runInOwnThread } from './ownThread.ts';
import type { RetentionAnswer, RetentionTask } from './retentionWorker.ts';
import { runRollingCompleteExport } from './rollingExport.ts';
import type { BackupVerdicts } from './rollingRetention.ts';
import { createRollingBackupRunner } from './rollingRunner.ts';
import { cleanupStalePartials } from './stagedFile.ts';

/** The copies that the program makes of its library while people work. */
export function createRollingBackups(library: LiveLibrary): RollingBackupService {
  const { userDataFolder, log } = library;
  let verdicts: BackupVerdicts = new Map();

  const runner = createRollingBackupRunner({
    isDue: () => isBackupDue(library),
    async runExport() {
      if (!library.store) return;
      const settings = backupSettingsOf(library.store);
      await runRollingCompleteExport({
        userDataFolder,
        settings,
        appDataBackupDir: appDataBackupDir(userDataFolder),
        createExport: (destinationPath) =>
          createCompleteExportFromStore(library, destinationPath, 'rolling'),
        async prune(folder, newName) {
          const task: RetentionTask = { folder, keep: settings.retentionCount, newName, verdicts };
          const entry = new URL('./retentionWorker.ts', import.meta.url);
          const pruned = await runInOwnThread<RetentionAnswer>(entry, task);
          verdicts = pruned.verdicts;
          return pruned.code;
        },
      });
      tellPage(getPrimaryWindow(), completeBackupChannels.onBackupStatusChanged);
    },
    onTickError: (error) => log('rolling-backup-failed', error),
  });
  registerTeardown('rolling-backups', runner.dispose);
  return {
    noteWrite: runner.noteWrite,
    async catchUp() {
      // Nobody else writes there, so what is unfinished now stays so.
      cleanupStalePartials(appDataBackupDir(userDataFolder), 0);
      runner.catchUp();
    },
  };
}

function isBackupDue(library: LiveLibrary): boolean {
  const { store, exportMutex, userDataFolder } = library;
  // Whoever exports by hand may be about to make the backup.
  if (!store || exportMutex.isHeld() || !backupSettingsOf(store).autoBackup) return false;
  const { lastBackedUp } = loadBackupState(userDataFolder);
  const now = currentExportGeneration(library, store);
  // A restore may have lowered them.
  const isBackedUp = lastBackedUp?.library === now.library && lastBackedUp.audit === now.audit;
  // An empty library would push out the backups of a full one.
  return !isBackedUp && !isLibraryBusinessEmpty(store);
}

/** As an export would tell it. A ledger that does not open counts as moved, and the export says why. */
function currentExportGeneration(
  { userDataFolder, auditLedger }: LiveLibrary,
  store: LibraryStore,
): GenerationPair {
  const hasLedger = existsSync(join(userDataFolder, AUDIT_LEDGER_FILENAME));
  const ledger = hasLedger ? auditLedger.getOrMakeAuditLedger() : null;
  return {
    library: store.getWriteGeneration(),
    audit: ledger?.getPersistedWriteGeneration() ?? 0,
  };
}
