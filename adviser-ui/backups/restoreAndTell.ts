import type { OpenedFile } from '#window-bridge/desktopApi.ts';
import { announceFirmProfile } from '../firm/useFirmProfile.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';
import { restoreLibraryBackup } from './restoreLibraryBackup.ts';
import { libraryRestoredText, libraryRestoreFailureText } from './restoreTexts.ts';

/** Takes a library backup into the library, which every screen then reads again. False: it was refused. */
export async function restoreAndTell(
  { name, content }: OpenedFile,
  tell: (notice: string) => void,
): Promise<boolean> {
  const restored = await restoreLibraryBackup(content);
  if (restored.ok) announceLibrary();
  tell(
    restored.ok
      ? libraryRestoredText(restored.value, name)
      : libraryRestoreFailureText(restored.reason),
  );
  return restored.ok;
}

/** Lets every screen read the library again, and reports the name of the firm. */
export function announceLibrary(): void {
  announceFirmProfile();
  dispatchLibraryUpdated();
}
