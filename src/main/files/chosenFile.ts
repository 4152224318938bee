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

/** The path of the file that the person wants to open, or null. */
export function chooseFileToOpen(
  window: AppWindow,
  dialogs: Dialogs,
  filters: readonly FileFilter[],
): Promise<string | null> {
  return choosePath(window, dialogs, { choose: 'file', filters });
}

/** The path of the folder that the person wants to use, or null. */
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

/** The path under which the person wants to save, or null. */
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

/** The name that a page suggests for a new file, without the folders that it may have put before. */
export function suggestedFileName(suggestedName: string | undefined, otherwise: string): string {
  return suggestedName?.trim() ? basename(suggestedName) : otherwise;
}

/** Of two saves to one file the later one must stay, and none waits for a disk that is not its own. */
const turns = new Map<string, ReturnType<typeof oneAtATime>>();

/** Writes the file whole: a failure leaves what was there before, and nothing beside it. */
export async function writeChosenFile(
  path: string,
  content: string | Uint8Array,
  fileSystem: DurableFilePromises = realFileSystem,
): Promise<WrittenFile | { readonly ok: false; readonly reason: 'write_error' }> {
  try {
    const inTurn = turns.getOrInsertComputed(path, () => oneAtATime());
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
  // A link stays a link.
  const target = await realFileSystem.realpath(path).catch(() => path);
  const older = await statOfWritable(target);
  await whileUnfinished(dirname(target), async (stage) => {
    // Clients' papers. Whoever wants to share them says so to the system.
    await writeNewFileDurable(stage, content, 0o600, fileSystem);
    if (older) await giveAccessOf(older, stage);
    await moveFileDurable(stage, target, fileSystem);
  });
}

/**
 * Null when there is no file. Throws for one that may not be changed and for a pipe or a device,
 * neither of which a rename would heed.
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

/** Lets the same people use a file as the older one, as far as the system lets us say so. */
async function giveAccessOf({ uid, gid, mode }: Stats, path: string): Promise<void> {
  const { chmod, chown } = realFileSystem;
  // Only root gives files away, but everyone may leave one to a group of theirs.
  await chown(path, uid, gid)
    .catch(() => chown(path, -1, gid))
    .catch(() => {});
  await chmod(path, mode).catch(() => {});
}

/** Why a file that the person chose could not be read. */
export function readFailure(error: unknown): {
  readonly ok: false;
  readonly reason: 'not_found' | 'read_error';
} {
  return { ok: false, reason: errorCodeOf(error) === 'ENOENT' ? 'not_found' : 'read_error' };
}
