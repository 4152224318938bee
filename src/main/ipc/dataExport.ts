import { basename } from 'node:path';
import type { Dialogs } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { ExportDataFileAnswer } from '#window-bridge/desktopApi.ts';
import { chooseFileToSave, writeChosenFile } from './chosenFile.ts';
import { optionsOf } from './optionsOf.ts';

/** In UTF-16 units: nothing opens these files again through the planner. */
const MAX_EXPORT_CHARS = 10_000_000;
const EXTENSION = /^[a-z0-9]{1,8}$/i;

/** Saves tables, report models and diagnostics that a page has written. */
export async function exportDataFile(
  content: unknown,
  options: unknown,
  window: AppWindow,
  dialogs: Dialogs,
): Promise<ExportDataFileAnswer> {
  if (typeof content !== 'string' || content.length > MAX_EXPORT_CHARS) {
    return { ok: false, reason: 'too_large' };
  }
  const { suggestedName, filterName, extensions } = optionsOf(options);
  const allowed = (Array.isArray(extensions) ? extensions : []).filter(isExtension);
  if (typeof suggestedName !== 'string' || allowed.length === 0) {
    return { ok: false, reason: 'not_allowed' };
  }
  const filter = {
    name: typeof filterName === 'string' ? filterName : 'Export',
    extensions: allowed,
  };
  const name = basename(suggestedName);
  const path = await chooseFileToSave(window, dialogs, name, [filter]);
  return path === null ? { ok: false, reason: 'canceled' } : writeChosenFile(path, content);
}

function isExtension(extension: unknown): extension is string {
  return typeof extension === 'string' && EXTENSION.test(extension);
}
