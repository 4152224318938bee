import type { Stats } from 'node:fs';
import * as realFileSystem from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import type { Dialogs, FileFilter, OpenFileOptions, SaveFileOptions } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { WrittenFile } from '#window-bridge/writtenFile.ts';
import { guardOpenDialog, guardSaveDialog } from '../guards/dialogGuard.ts';
import { oneAtATime } from '../waiting/inProcessMutex.ts';
import { type DurableFilePromises, moveFileDurable, writeNewFileDurable } from './durableFile.ts';
import { errorCodeOf } from './errorCode.ts';
import { openRegularFile, TO_CHANGE } from './regularFile.ts';
import { whileUnfinished } from './unfinishedSaves.ts';

/**
 * Returns the path of the file that the user wants to open. Null if the user cancels, or while the
 * windows are locked.
 */
export function chooseFileToOpen(
  window: AppWindow,
  dialogs: Dialogs,
  filters: readonly FileFilter[],
): Promise<string | null> {
  return choosePath(window, dialogs, { choose: 'file', filters });
}

/**
 * Returns the path of the folder that the user wants to use. Null if the user cancels, or while the
 * windows are locked.
 */
export function chooseFolder(
  window: AppWindow | null,
  dialogs: Dialogs,
  title: string,
): Promise<string | null> {
  return choosePath(window, dialogs, { choose: 'folder', title });
}

async function choosePath(window: AppWindow | null, dialogs: Dialogs, options: OpenFileOptions) {
  const { canceled, filePaths } = await guardOpenDialog(() => dialogs.openFile(window, options));
  return canceled ? null : filePaths[0] || null;
}

/**
 * Returns the path under which the user wants to save. Null if the user cancels, or while the
 * windows are locked.
 */
export async function chooseFileToSave(
  window: AppWindow,
  dialogs: Dialogs,
  defaultName: string,
  filters: readonly FileFilter[],
  further: Pick<SaveFileOptions, 'mustBeNew'> = {},
): Promise<string | null> {
  const { canceled, filePath } = await guardSaveDialog(() =>
    dialogs.saveFile(window, { defaultName, filters, ...further }),
  );
  return canceled ? null : filePath || null;
}

/**
 * Returns the file name that a page suggests, without any folders in it. Returns `otherwise` if the
 * page suggests none.
 */
export function suggestedFileName(suggestedName: string | undefined, otherwise: string): string {
  return suggestedName?.trim() ? basename(suggestedName) : otherwise;
}

/**
 * Makes saves to the same path wait for each other, so that the latest one is kept. Those to
 * different paths do not wait, because one disk may be slow.
 */
const saveQueueByPath = new Map<string, ReturnType<typeof oneAtATime>>();

/**
 * Creates or replaces a file. If that fails, the path holds what it held before, or the whole new
 * file. The temporary file is deleted, if the disk still allows it.
 */
export async function writeChosenFile(
  path: string,
  content: string | Uint8Array,
  fileSystem: DurableFilePromises = realFileSystem,
): Promise<WrittenFile | { readonly ok: false; readonly reason: 'write_error' }> {
  try {
    const inTurn = saveQueueByPath.getOrInsertComputed(path, () => oneAtATime());
    await inTurn(() => replaceFile(path, content, fileSystem));
    return { ok: true, path, name: basename(path) };
  } catch {
    return { ok: false, reason: 'write_error' };
  }
}

async function replaceFile(
  path: string,
  content: string | Uint8Array,
  fileSystem: DurableFilePromises,
): Promise<void> {
  // If the path is a symbolic link to an existing file, that file is replaced and the link stays.
  const target = await realFileSystem.realpath(path).catch(() => path);
  const older = await statOfWritable(target);
  await whileUnfinished(dirname(target), async (stage) => {
    // Only the owner may read a file that did not exist before, because it may hold clients' data.
    // One that replaces an older file takes over its permissions, so that people can share it.
    await writeNewFileDurable(stage, content, 0o600, fileSystem);
    if (older) await giveAccessOf(older, stage);
    await moveFileDurable(stage, target, fileSystem);
  });
}

/**
 * Null if nothing is at the path. Throws unless a regular file is there that may be changed,
 * because a rename would replace even a pipe or a device.
 */
async function statOfWritable(path: string): Promise<Stats | null> {
  try {
    await using file = await openRegularFile(path, TO_CHANGE);
    return await file.stat();
  } catch (error) {
    if (readFailure(error).reason === 'not_found') return null;
    throw error;
  }
}

/**
 * Gives a file the owner, group and permissions of the file that it will replace, as far as the
 * system allows.
 */
async function giveAccessOf({ uid, gid, mode }: Stats, path: string): Promise<void> {
  const { chmod, chown } = realFileSystem;
  // Only root may change the owner of a file, but everyone may give a file to a group of their own.
  await chown(path, uid, gid)
    .catch(() => chown(path, -1, gid))
    .catch(() => {});
  await chmod(path, mode).catch(() => {});
}

/** Tells why a file that the user chose could not be read. */
export function readFailure(error: unknown): {
  readonly ok: false;
  readonly reason: 'not_found' | 'read_error';
} {
  return { ok: false, reason: errorCodeOf(error) === 'ENOENT' ? 'not_found' : 'read_error' };
}
