import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { CardActions } from '#planner-ui/kit/Card.tsx';
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import { Progress } from '#planner-ui/kit/Progress.tsx';
import { savedFileNotice } from '#planner-ui/reports/savedFile.ts';
import type { DesktopApi, OpenedFile } from '#window-bridge/desktopApi.ts';
import type { LocalBackupInfo } from '#window-bridge/library/completeBackupsApi.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { backupHistoryEmptyText, formatSize } from './backupTexts.ts';
import { openChosenFile } from './openChosenFile.ts';
import { settingsCompleteBackupRestoreText } from './restoreTexts.ts';
import { runManualLibraryBackup } from './runManualLibraryBackup.tsx';
import { runManualLibraryRestore } from './runManualLibraryRestore.tsx';
import type { Backups } from './useBackups.ts';

interface LibraryBackupsProps {
  readonly desktop: Pick<DesktopApi, 'openPlanFile' | 'savePlanFile'>;
  readonly backups: Backups;
}

/**
 * Lists the library backups in the backup folder. They contain less than complete backups, but the
 * household edition can read them, too.
 */
export function LibraryBackups({ desktop, backups }: LibraryBackupsProps) {
  const { confirm, dialogs } = useDialogs();
  const { read, work, setNotice: tell, refresh, onRestored } = backups;
  const status = read?.status;
  const listed = read?.localBackups ?? [];
  const isWorking = work !== null;
  const atWork = (run: () => Promise<void>) => () =>
    backups.whileAtWork('library-backup', run).catch(() => tell(UNREACHED));

  const add = atWork(async () => {
    const save = clientLibrary().writeLibraryBackup;
    const added = await runManualLibraryBackup({ confirm, save, tell });
    if (added?.ok) tell('Library backup added to your backup folder.');
    else if (added) tell(`The library backup could not be written (${added.reason}).`);
    await refresh();
  });
  const saveElsewhere = atWork(async () => {
    const suggestedName = `corvanta-library-backup-${new Date().toISOString().slice(0, 10)}.json`;
    const save = (text: string) => desktop.savePlanFile(text, { suggestedName });
    const saved = await runManualLibraryBackup({ confirm, save, tell });
    if (saved?.ok) tell('Free-compatible export saved. That file is not a complete backup.');
    else if (saved) tell(savedFileNotice(saved, { failure: 'Free export failed' }));
  });
  const restore = async (file: OpenedFile) => {
    if (await runManualLibraryRestore({ file, confirm, tell })) onRestored();
    await refresh();
  };
  const restoreFile = atWork(async () => {
    const file = await openChosenFile(desktop, tell, settingsCompleteBackupRestoreText());
    if (file) await restore(file);
  });
  const restoreListed = ({ token, name, savedAtIso }: LocalBackupInfo) =>
    atWork(async () => {
      const loaded = await clientLibrary().loadLocalBackup(token);
      if (!loaded.ok) return tell(`Could not read backup (${loaded.reason}).`);
      await restore({ name: `${name} · ${formatUpdated(savedAtIso)}`, content: loaded.content });
    });

  return (
    <Fold title={`Library backups (${listed.length})`}>
      <p>
        A smaller file with clients, plans and most records. The household edition can open it too.
        It is no complete backup.
      </p>
      {listed.length === 0 ? (
        <p>
          {backupHistoryEmptyText({
            lastVerifiedAtLabel: status?.lastVerifiedAtUtc
              ? formatUpdated(status.lastVerifiedAtUtc)
              : '',
            lastVerificationStatus: status?.lastVerificationStatus ?? 'never',
          })}
        </p>
      ) : (
        <DataTable
          label="Library backups"
          rows={listed}
          rowKey={({ name }) => name}
          columns={[
            { title: 'Saved', isText: true, cell: ({ savedAtIso }) => formatUpdated(savedAtIso) },
            { title: 'Size', cell: ({ sizeBytes }) => formatSize(sizeBytes) },
            {
              title: 'Restore',
              isTitleHidden: true,
              cell: (backup) => (
                <Button kind="quiet" small isWorking={isWorking} onClick={restoreListed(backup)}>
                  Restore…
                </Button>
              ),
            },
          ]}
        />
      )}
      <CardActions>
        <Button small isWorking={isWorking} onClick={add}>
          Add a library backup
        </Button>
        <Button small isWorking={isWorking} onClick={saveElsewhere}>
          Save one elsewhere…
        </Button>
        <Button small isWorking={isWorking} onClick={restoreFile}>
          Restore from a file…
        </Button>
      </CardActions>
      {work === 'library-backup' && <Progress>Working on the library backup…</Progress>}
      {dialogs}
    </Fold>
  );
}

const UNREACHED = 'The library did not answer. Please start the program again.';
