import type { Dialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import type { OpenedFile } from '#window-bridge/desktopApi.ts';
import { announceLibrary } from './announceLibrary.ts';
import { clientsChangedBy } from './changedClients.ts';
import { previewBackup } from './previewBackup.ts';
import { RestoredContents } from './RestoredContents.tsx';
import { restoreLibraryBackup } from './restoreLibraryBackup.ts';
import { libraryRestoredText, libraryRestoreFailureText } from './restoreTexts.ts';

interface ManualLibraryRestore {
  readonly file: OpenedFile;
  readonly confirm: Dialogs['confirm'];
  readonly tell: (notice: string) => void;
}

/**
 * Takes a library backup into the library, once the person has read what it changes there. Every screen
 * then reads the library again. False: it was not taken.
 */
export async function runManualLibraryRestore({
  file: { name, content },
  confirm,
  tell,
}: ManualLibraryRestore): Promise<boolean> {
  const preview = previewBackup(content);
  if (!preview.ok) {
    tell(libraryRestoreFailureText(preview.reason));
    return false;
  }
  const changed = await clientsChangedBy(content).catch(() => null);
  if (changed === null) {
    tell('The library could not be read, so nothing was restored. Try again.');
    return false;
  }
  const isWanted = await confirm({
    title: 'Restore this library backup?',
    body: <RestoredContents fileName={name} preview={preview} changed={changed} />,
    confirmLabel: 'Restore',
    // Of what is noted of a client, there are no earlier versions.
    danger: changed.some(({ details }) => details.length > 0),
  });
  if (!isWanted) return false;
  const restored = await restoreLibraryBackup(content);
  if (restored.ok) announceLibrary();
  tell(
    restored.ok
      ? libraryRestoredText(restored.value, name)
      : libraryRestoreFailureText(restored.reason),
  );
  return restored.ok;
}
