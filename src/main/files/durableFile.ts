import * as realFileSystem from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { errorCodeOf } from './errorCode.ts';
import { durableMoveWindowsSync } from './windowsDurableMove.ts';
import { isHelperUnavailable } from './windowsDurableMoveError.ts';

/** The file system calls of a durable write. Tests make each of them fail. */
export type DurableFileSystem = Pick<
  typeof realFileSystem,
  'openSync' | 'writeFileSync' | 'fsyncSync' | 'closeSync' | 'renameSync'
>;
export type DurableFilePromises = Pick<typeof realFileSystem.promises, 'open' | 'rename'>;

/** Windows and some network file systems refuse to open or flush a folder with these errors. */
const DIR_SYNC_UNSUPPORTED: readonly unknown[] = ['EISDIR', 'EPERM', 'EINVAL', 'ENOTSUP'];

/**
 * Replaces a file so that, even after a power failure at any moment, the path holds either the
 * whole old file or the whole new one. If this throws, either may be there. Two processes must not
 * replace the same file at once, because both would use the same temporary file.
 */
export function replaceFileDurableSync(
  path: string,
  data: string | Uint8Array,
  fileSystem: DurableFileSystem = realFileSystem,
): void {
  const stage = stageOf(path);
  writeFileDurableSync(stage, data, fileSystem);
  moveFileDurableSync(stage, path, fileSystem);
}

/** Renames a file that is already flushed to the disk. Replaces any file at the new path. */
export function moveFileDurableSync(
  from: string,
  to: string,
  fileSystem: DurableFileSystem = realFileSystem,
): void {
  if (process.platform === 'win32' && fileSystem === realFileSystem && moveByHelper(from, to)) {
    return;
  }
  for (let tries = 1; ; tries += 1) {
    try {
      fileSystem.renameSync(from, to);
      break;
    } catch (error) {
      if (!mayPass(error, tries)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, RENAME_PAUSE_MS);
    }
  }
  syncDirectorySync(dirname(to), fileSystem);
}

const RENAME_TRIES = 20;
const RENAME_PAUSE_MS = 50;

/**
 * Whether a failed rename is worth another try. Windows refuses to rename a file while a virus
 * scanner or OneDrive has it open, which is usually over in a moment.
 */
function mayPass(error: unknown, tries: number): boolean {
  const isRefused = HELD_OPEN.includes(errorCodeOf(error));
  return process.platform === 'win32' && isRefused && tries < RENAME_TRIES;
}

const HELD_OPEN: readonly unknown[] = ['EPERM', 'EACCES', 'EBUSY'];

/**
 * Returns false if the program came without `durable-move.exe`. Windows alone then renames the
 * file: still in one step, but the new name may reach the disk a moment later.
 */
function moveByHelper(stage: string, path: string): boolean {
  try {
    durableMoveWindowsSync(stage, path, true);
    return true;
  } catch (error) {
    if (isHelperUnavailable(error)) return false;
    throw error;
  }
}

/** Deletes a file durably, together with the temporary file of a failed replacement. */
export function removeFileDurableSync(path: string): void {
  for (const name of [path, stageOf(path)]) realFileSystem.rmSync(name, { force: true });
  if (realFileSystem.existsSync(dirname(path))) syncDirectorySync(dirname(path));
}

const stageOf = (path: string) => `${path}.tmp`;

function writeFileDurableSync(
  path: string,
  data: string | Uint8Array,
  fileSystem: DurableFileSystem,
): void {
  const file = fileSystem.openSync(path, 'w', 0o600);
  try {
    fileSystem.writeFileSync(file, data);
    fileSystem.fsyncSync(file);
  } finally {
    fileSystem.closeSync(file);
  }
}

/** Makes sure that the names in a folder survive a power failure, where the system can do that. */
export function syncDirectorySync(
  directory: string,
  fileSystem: DurableFileSystem = realFileSystem,
): void {
  try {
    const folder = fileSystem.openSync(directory, 'r');
    try {
      fileSystem.fsyncSync(folder);
    } finally {
      fileSystem.closeSync(folder);
    }
  } catch (error) {
    if (!isDirSyncUnsupported(error)) throw error;
  }
}

/** Creates a file and flushes it to the disk. Throws if the path is taken. */
export async function writeNewFileDurable(
  path: string,
  data: string | Uint8Array,
  mode: number,
  fileSystem: DurableFilePromises,
): Promise<void> {
  const file = await fileSystem.open(path, 'wx', mode);
  try {
    await file.writeFile(data);
    await file.sync();
  } finally {
    await file.close();
  }
}

/**
 * Renames a file that is already flushed to the disk. An older file at the new path is replaced in
 * one step.
 */
export async function moveFileDurable(
  from: string,
  to: string,
  fileSystem: DurableFilePromises,
): Promise<void> {
  for (let tries = 1; ; tries += 1) {
    try {
      await fileSystem.rename(from, to);
      break;
    } catch (error) {
      if (!mayPass(error, tries)) throw error;
      await wait(RENAME_PAUSE_MS);
    }
  }
  await syncDirectory(dirname(to), fileSystem);
}

export async function syncDirectory(
  directory: string,
  fileSystem: Pick<DurableFilePromises, 'open'> = realFileSystem.promises,
): Promise<void> {
  try {
    const folder = await fileSystem.open(directory, 'r');
    try {
      await folder.sync();
    } finally {
      await folder.close();
    }
  } catch (error) {
    if (!isDirSyncUnsupported(error)) throw error;
  }
}

function isDirSyncUnsupported(error: unknown): boolean {
  return error instanceof Error && 'code' in error && DIR_SYNC_UNSUPPORTED.includes(error.code);
}
