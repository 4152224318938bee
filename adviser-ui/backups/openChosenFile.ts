import type { ReactNode } from 'react';
import type { DesktopApi, OpenedFile } from '#window-bridge/desktopApi.ts';
import { libraryRestoreFailureText } from './restoreTexts.ts';
import { withWayToBackups } from './wayToBackups.tsx';

/**
 * Lets the user choose a file, and reads it. Null if the user canceled, or if `tell` has reported
 * why it could not be read.
 */
export async function openChosenFile(
  from: Pick<DesktopApi, 'openPlanFile'>,
  tell: (notice: ReactNode) => void,
  completeBackupNotice = withWayToBackups(
    libraryRestoreFailureText('complete_backup_use_settings'),
    'Open Settings',
  ),
): Promise<OpenedFile | null> {
  const opened = await from.openPlanFile();
  if (opened.ok) return opened.file;
  if (opened.reason === 'complete_backup_use_settings') tell(completeBackupNotice);
  else if (opened.reason !== 'canceled') tell(`Could not read file (${opened.reason}).`);
  return null;
}
