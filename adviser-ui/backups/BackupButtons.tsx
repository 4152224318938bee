import { type ReactNode, useState } from 'react';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { savedFileNotice } from '#planner-ui/reports/savedFile.ts';

interface BackupButtonsProps {
  readonly tell: (notice: ReactNode) => void;
}

/** Buttons that save a library backup to a file and restore one from a file. */
export function BackupButtons({ tell }: BackupButtonsProps) {
  const { confirm, dialogs } = useDialogs();
  const [busy, setBusy] = useState<'backup' | 'restore' | null>(null);
  const { desktop } = window;

  const whileBusy = async (what: 'backup' | 'restore', work: () => Promise<void>) => {
    setBusy(what);
    await work().finally(() => setBusy(null));
  };
  const backUp = (to: NonNullable<typeof desktop>) =>
    whileBusy('backup', async () => {
      const { runManualLibraryBackup } = await import('./runManualLibraryBackup.tsx');
      const saved = await runManualLibraryBackup({ confirm, save: to.savePlanFile, tell });
      const texts = { saved: 'Library backed up to', failure: 'Backup failed' };
      if (saved) tell(savedFileNotice(saved, texts));
    });
  const restore = (from: NonNullable<typeof desktop>) =>
    whileBusy('restore', async () => {
      const [{ openChosenFile }, { runManualLibraryRestore }] = await Promise.all([
        import('./openChosenFile.ts'),
        import('./runManualLibraryRestore.tsx'),
      ]);
      const file = await openChosenFile(from, tell);
      if (file) await runManualLibraryRestore({ file, confirm, tell });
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
