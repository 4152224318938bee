import type { OpenedFile } from '#window-bridge/desktopApi.ts';
import { announceFirmProfile } from '../firm/useFirmProfile.ts';
import { setActiveLibraryClient } from '../library/activeClient.ts';
import { hasClientLibrary } from '../library/clientLibrary.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';
import { restoreLibraryBackup } from './restoreLibraryBackup.ts';
import { libraryRestoreFailureText, openedFileImportedText } from './restoreTexts.ts';

export interface RestoredFile {
  readonly isRestored: boolean;
  /** What to say of it. */
  readonly sentence: string;
}

/** Takes a file that the program was opened with into the library. Null: it is no backup that can be read. */
export async function restoreOpenedBackup({
  name,
  content,
}: OpenedFile): Promise<RestoredFile | null> {
  if (!(await hasClientLibrary())) return null;
  const restored = await restoreLibraryBackup(content);
  if (restored.ok) {
    const { destinationClientId } = restored.value;
    setActiveLibraryClient(destinationClientId);
    announceFirmProfile();
    dispatchLibraryUpdated(
      destinationClientId === null ? {} : { selectClientId: destinationClientId },
    );
    return { isRestored: true, sentence: openedFileImportedText(restored.value, name) };
  }
  switch (restored.reason) {
    case 'complete_backup_use_settings':
    case 'records_evidence_omitted':
      return {
        isRestored: false,
        sentence: `${name}: ${libraryRestoreFailureText(restored.reason)}`,
      };
    default:
      return null;
  }
}
