import { basename } from 'node:path';
import type { Dialogs } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { ExportDataFileAnswer, ExportDataFileOptions } from '#window-bridge/desktopApi.ts';
import { chooseFileToSave, writeChosenFile } from '../files/chosenFile.ts';

/** The length of the longest file that a page may save here, in UTF-16 units. */
const MAX_EXPORT_CHARS = 10_000_000;
const EXTENSION = /^[a-z0-9]{1,8}$/i;

/** Saves a text from a page, such as a table or a report model, where the user chooses. */
export async function exportDataFile(
  content: string,
  { suggestedName, filterName = 'Export', extensions }: ExportDataFileOptions,
  window: AppWindow,
  dialogs: Dialogs,
): Promise<ExportDataFileAnswer> {
  if (content.length > MAX_EXPORT_CHARS) return { ok: false, reason: 'too_large' };
  const allowed = extensions.filter((extension) => EXTENSION.test(extension));
  if (allowed.length === 0) return { ok: false, reason: 'not_allowed' };
  const path = await chooseFileToSave(window, dialogs, basename(suggestedName), [
    { name: filterName, extensions: allowed },
  ]);
  return path === null ? { ok: false, reason: 'canceled' } : writeChosenFile(path, content);
}
