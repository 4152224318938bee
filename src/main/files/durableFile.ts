import * as realFileSystem from 'node:fs';
import { dirname } from 'node:path';
import { durableMoveWindowsSync } from './windowsDurableMove.ts';
import { isHelperUnavailable } from './windowsDurableMoveError.ts';

/** The calls that a durable write makes, each of which can fail on its own. */
export type DurableFileSystem = Pick<
  typeof realFileSystem,
  'openSync' | 'writeFileSync' | 'fsyncSync' | 'closeSync' | 'renameSync'
>;
export type DurableFilePromises = Pick<typeof realFileSystem.promises, 'open' | 'rename'>;

/** Windows refuses to open or flush a folder, and so do some file systems of other machines. */
const DIR_SYNC_UNSUPPORTED: readonly unknown[] = ['EISDIR', 'EPERM', 'EINVAL', 'ENOTSUP'];

/**
 * Puts a file in the place of an older one so that, whenever the power fails, the path holds one of
 * the two whole. When this throws, the older one is still there, unless only the last flush of the
 * folder failed. Two writers of one path must not run at once.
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

/** Puts a file that is on the disk under another name, in the place of whatever has it. */
export function moveFileDurableSync(
  from: string,
  to: string,
  fileSystem: DurableFileSystem = realFileSystem,
): void {
  if (process.platform === 'win32' && fileSystem === realFileSystem && moveByHelper(from, to)) {
    return;
  }
  fileSystem.renameSync(from, to);
  syncDirectorySync(dirname(to), fileSystem);
}

/** A program that came without the helper moves files as Windows does: whole, but maybe a moment late. */
function moveByHelper(stage: string, path: string): boolean {
  try {
    durableMoveWindowsSync(stage, path, true);
    return true;
  } catch (error) {
    if (isHelperUnavailable(error)) return false;
    throw error;
  }
}

/** Takes a file away for good, with what a replacement that failed has left of it. */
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

/** Puts a new file on the disk, with nothing of it left to lose. Throws when the path is taken. */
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

/** Puts a file that is on the disk in the place of an older one, which is never missing meanwhile. */
export async function moveFileDurable(
  from: string,
  to: string,
  fileSystem: DurableFilePromises,
): Promise<void> {
  await fileSystem.rename(from, to);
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
