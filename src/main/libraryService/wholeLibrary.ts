import { randomUUID } from 'node:crypto';
import { realpath } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type { AppWindow } from '#platform/windows.ts';
import { manualCompleteFileName } from '../export/backupNames.ts';
import { chooseFileToSave } from '../files/chosenFile.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import type { CrashEventCode } from '../log/eventPolicies.ts';
import type { DesktopHandlerContext } from './defineHandlers.ts';

/**
 * The context of handlers that use more of the library than its records, such as its locks, its
 * files or the audit ledger.
 */
export interface WholeLibraryContext extends DesktopHandlerContext {
  readonly library: LiveLibrary;
}

export const ARCHIVE_FILTERS = [{ name: 'Corvanta complete export', extensions: ['zqcomplete'] }];

/** Asks where to save a new archive of the whole library. Null if no file is chosen. */
export async function chooseNewArchive(
  { dialogs }: Pick<WholeLibraryContext, 'dialogs'>,
  window: AppWindow,
): Promise<string | null> {
  const name = manualCompleteFileName(new Date(), randomUUID());
  const path = await chooseFileToSave(window, dialogs, name, ARCHIVE_FILTERS, { mustBeNew: true });
  if (path === null) return null;
  // An archive cannot be written below a link, and some systems reach every home folder through
  // one.
  const folder = await realpath(dirname(path)).catch(() => dirname(path));
  return join(folder, basename(path));
}

/**
 * Runs `work`. If it throws, logs the error and returns a refusal: with the code of a
 * `CompleteExportError`, otherwise with `storage_error`.
 */
export async function refuseFailures<Result>(
  { log }: Pick<LiveLibrary, 'log'>,
  event: CrashEventCode,
  work: () => Promise<Result>,
): Promise<Result | Refusal> {
  try {
    return await work();
  } catch (error) {
    log(event, error);
    return refuse(error instanceof CompleteExportError ? error.code : 'storage_error');
  }
}
