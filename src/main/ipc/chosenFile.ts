import { randomUUID } from 'node:crypto';
import * as realFileSystem from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { Dialogs, FileFilter } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { WrittenFile } from '#window-bridge/desktopApi.ts';
import { guardOpenDialog, guardSaveDialog } from '../guards/dialogGuard.ts';
import { syncDirectory } from '../library/durableFile.ts';
import { oneAtATime } from '../library/oneAtATime.ts';

/** The path of the file that the person wants to open, or null. */
export async function chooseFileToOpen(
  window: AppWindow,
  dialogs: Dialogs,
  filters: readonly FileFilter[],
): Promise<string | null> {
  const { canceled, filePaths } = await guardOpenDialog(() =>
    dialogs.openFile(window, { choose: 'file', filters }),
  );
  return canceled ? null : (filePaths[0] ?? null);
}

/** The path under which the person wants to save, or null. */
export async function chooseFileToSave(
  window: AppWindow,
  dialogs: Dialogs,
  defaultName: string,
  filters: readonly FileFilter[],
): Promise<string | null> {
  const { canceled, filePath } = await guardSaveDialog(() =>
    dialogs.saveFile(window, { defaultName, filters }),
  );
  return canceled ? null : filePath || null;
}

/** The name that a page suggests for a new file, without the folders that it may have put before. */
export function suggestedFileName(suggestedName: unknown, otherwise: string): string {
  const isName = typeof suggestedName === 'string' && suggestedName.trim() !== '';
  return isName ? basename(suggestedName) : otherwise;
}

/** The steps of a save at which the disk may fail. */
type SavingFileSystem = Pick<typeof realFileSystem, 'writeFile' | 'rename'>;

/** Of two saves to one file, the later one must stay. */
const inTurn = oneAtATime();

/** Writes the file whole: a failure leaves what was there before, and nothing beside it. */
export async function writeChosenFile(
  path: string,
  content: string | Uint8Array,
  fileSystem: SavingFileSystem = realFileSystem,
): Promise<WrittenFile | { readonly ok: false; readonly reason: 'write_error' }> {
  try {
    await inTurn(() => replaceFile(path, content, fileSystem));
    return { ok: true, path, name: basename(path) };
  } catch {
    return { ok: false, reason: 'write_error' };
  }
}

async function replaceFile(
  path: string,
  content: string | Uint8Array,
  { writeFile, rename }: SavingFileSystem,
): Promise<void> {
  // A link stays a link, and what nobody else may read stays so.
  const target = await realFileSystem.realpath(path).catch(() => path);
  const older = await realFileSystem.stat(target).catch(() => null);
  const stage = join(dirname(target), `.${randomUUID()}.tmp`);
  try {
    await writeFile(stage, content, { flag: 'wx', mode: older?.mode ?? 0o666, flush: true });
    await rename(stage, target);
  } catch (error) {
    await realFileSystem.rm(stage, { force: true });
    throw error;
  }
  await syncDirectory(dirname(target));
}

/** Why a file that the person chose could not be read. */
export function readFailure(error: unknown): {
  readonly ok: false;
  readonly reason: 'not_found' | 'read_error';
} {
  const isMissing = error instanceof Error && 'code' in error && error.code === 'ENOENT';
  return { ok: false, reason: isMissing ? 'not_found' : 'read_error' };
}
