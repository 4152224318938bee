import * as realFileSystem from 'node:fs';
import type { FileHandle } from 'node:fs/promises';
import { dirname } from 'node:path';
import { durableMoveWindowsSync } from './windowsDurableMove.ts';

/** The calls that a durable write makes, each of which can fail on its own. */
export type DurableFileSystem = Pick<
  typeof realFileSystem,
  'openSync' | 'writeFileSync' | 'fsyncSync' | 'closeSync' | 'renameSync'
>;

interface FolderOpener {
  open(path: string, flags: 'r'): Promise<Pick<FileHandle, 'sync' | 'close'>>;
}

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
  const stage = `${path}.tmp`;
  writeFileDurableSync(stage, data, fileSystem);
  if (process.platform === 'win32' && fileSystem === realFileSystem) {
    durableMoveWindowsSync(stage, path, true);
    return;
  }
  fileSystem.renameSync(stage, path);
  syncDirectorySync(dirname(path), fileSystem);
}

function writeFileDurableSync(
  path: string,
  data: string | Uint8Array,
  fileSystem: DurableFileSystem,
): void {
  const file = fileSystem.openSync(path, 'w');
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

export async function syncDirectory(
  directory: string,
  fileSystem: FolderOpener = realFileSystem.promises,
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
