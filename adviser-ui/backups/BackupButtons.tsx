import { useState } from 'react';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { announceFirmProfile } from '../firm/useFirmProfile.ts';
import type { LibraryLists } from '../library/useLibraryLists.ts';
import { BackupContents } from './BackupContents.tsx';
import { backupAssemblyErrorMessage } from './backupErrors.ts';
import { assembleLibraryBackup } from './libraryBackup.ts';
import { openChosenFile } from './openChosenFile.ts';
import { restoreLibraryBackup } from './restoreLibraryBackup.ts';
import { libraryRestoredText, libraryRestoreFailureText } from './restoreTexts.ts';

interface BackupButtonsProps {
  readonly lists: LibraryLists;
  readonly tell: (notice: string) => void;
}

/** Writes the library into a file, and brings one back. */
export function BackupButtons({ lists, tell }: BackupButtonsProps) {
  const { confirm, dialogs } = useDialogs();
  const [busy, setBusy] = useState<'backup' | 'restore' | null>(null);
  const { desktop } = window;

  const whileBusy = async (what: 'backup' | 'restore', work: () => Promise<void>) => {
    setBusy(what);
    await work().finally(() => setBusy(null));
  };
  const backUp = (to: NonNullable<typeof desktop>) =>
    whileBusy('backup', async () => {
      const backup = await assembleLibraryBackup().catch((error: unknown) => {
        tell(backupAssemblyErrorMessage(error));
        return null;
      });
      if (!backup) return;
      const isWanted = await confirm({
        title: 'Back up library',
        body: <BackupContents backup={backup} />,
        confirmLabel: 'Save backup',
      });
      if (!isWanted) return;
      const saved = await to.savePlanFile(backup.text);
      if (saved.ok) tell(`Library backed up to ${saved.name}.`);
      else if (saved.reason !== 'canceled') tell(`Backup failed (${saved.reason}).`);
    });
  const restore = (from: NonNullable<typeof desktop>) =>
    whileBusy('restore', async () => {
      const file = await openChosenFile(from, tell);
      if (!file) return;
      const restored = await restoreLibraryBackup(file.content);
      if (!restored.ok) return tell(libraryRestoreFailureText(restored.reason));
      tell(libraryRestoredText(restored.value, file.name));
      announceFirmProfile();
      await Promise.all([lists.readClients(), lists.readPlans()]);
    });

  if (!desktop) return null;
  return (
    <>
      <Button
        kind="quiet"
        working="Reading library…"
        isWorking={busy === 'backup'}
        disabled={busy === 'restore'}
        onClick={() => backUp(desktop)}
      >
        Back up library
      </Button>
      <Button
        kind="quiet"
        working="Restoring…"
        isWorking={busy === 'restore'}
        disabled={busy === 'backup'}
        onClick={() => restore(desktop)}
      >
        Restore a backup
      </Button>
      {dialogs}
    </>
  );
}
