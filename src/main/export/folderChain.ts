import * as realFileSystem from 'node:fs';
import { dirname, resolve } from 'node:path';
import { SecurePublicationError } from './securePublicationError.ts';

export type FolderFileSystem = Pick<typeof realFileSystem, 'lstatSync' | 'mkdirSync'>;

/** Tells one file or folder from every other, under whatever name it stands. */
export interface FileIdentity {
  readonly dev: bigint;
  readonly ino: bigint;
}

/** A folder and all that it lies in, the root of the file system first. */
export type FolderChain = readonly { readonly path: string; readonly identity: FileIdentity }[];

/** Remembers which folders lead to this one, and makes those that are missing. None may be a link. */
export function captureFolderChain(
  folder: string,
  fileSystem: FolderFileSystem = realFileSystem,
): FolderChain {
  return pathsTo(resolve(folder)).map((path) => {
    const stats = statsOrNull(path, fileSystem) ?? madeFolder(path, fileSystem);
    if (!stats.isDirectory()) throw new SecurePublicationError('unsupported_destination');
    return { path, identity: stats };
  });
}

/** Throws once another folder, or a link to one, has taken the place of any of them. */
export function assertFolderChainUnchanged(
  chain: FolderChain,
  fileSystem: FolderFileSystem = realFileSystem,
): void {
  for (const { path, identity } of chain) {
    const stats = statsOrNull(path, fileSystem);
    if (!stats?.isDirectory() || !isSameFile(stats, identity)) {
      throw new SecurePublicationError('identity_changed');
    }
  }
}

export function isSameFile(one: FileIdentity, other: FileIdentity): boolean {
  return one.dev === other.dev && one.ino === other.ino;
}

/** Of the path itself, never of what a link leads to. Null where nothing stands. */
export function statsOrNull(path: string, fileSystem: Pick<FolderFileSystem, 'lstatSync'>) {
  return fileSystem.lstatSync(path, { bigint: true, throwIfNoEntry: false }) ?? null;
}

function pathsTo(folder: string): string[] {
  const parent = dirname(folder);
  return parent === folder ? [folder] : [...pathsTo(parent), folder];
}

function madeFolder(path: string, fileSystem: FolderFileSystem) {
  fileSystem.mkdirSync(path, { mode: 0o700 });
  return fileSystem.lstatSync(path, { bigint: true });
}
