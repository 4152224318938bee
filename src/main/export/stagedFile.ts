import { randomBytes } from 'node:crypto';
import * as realFileSystem from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { fileSeekable, type SeekableSource } from '#archive-parser/archive/seekableSource.ts';
import type { SeekableSink } from '#archive-parser/archive/zipWriter.ts';
import { type DurableFileSystem, syncDirectorySync } from '../files/durableFile.ts';
import { errorCodeOf } from '../files/errorCode.ts';
import {
  assertWindowsDurableMoveDirectorySync,
  durableMoveWindowsSync,
} from '../files/windowsDurableMove.ts';
import { WindowsDurableMoveError } from '../files/windowsDurableMoveError.ts';
import {
  assertFolderChainUnchanged,
  captureFolderChain,
  type FileIdentity,
  type FolderFileSystem,
  isSameFile,
  statsOrNull,
} from './folderChain.ts';
import { SecurePublicationError } from './securePublicationError.ts';

/** The calls that a publication makes, each of which can fail on its own. */
type PublicationFileSystem = DurableFileSystem &
  FolderFileSystem &
  Pick<typeof realFileSystem, 'writeSync' | 'linkSync' | 'unlinkSync'>;

interface StagedContent<Written, Verified> {
  write(sink: SeekableSink): Written;
  /** Reads the file back once it has its name, and throws where it is not what was written. */
  verify(source: SeekableSource, written: Written): Verified;
}

interface Stage extends FileIdentity {
  readonly path: string;
  readonly file: number;
}

/** Who wrote for so long has been interrupted. */
const PARTIAL_MAX_AGE_MS = 24 * 60 * 60 * 1000;
/** While more than this goes to the disk at once, whoever saves a plan would have to wait for it. */
const FLUSHED_AT_ONCE_BYTES = 8 * 1024 * 1024;
const STAGE_NAME = /^\.kestrix-[\da-f]{32}\.partial$/;
/** How file systems without hard links, as on most USB sticks, refuse to make one. */
const LINKS_UNSUPPORTED: readonly unknown[] = ['EPERM', 'ENOTSUP', 'EOPNOTSUPP', 'ENOSYS'];

/**
 * Writes a new file that has its name only once all of it is on the disk, and keeps it only if it
 * reads back well. What already has the name stays, and nothing is written elsewhere when a folder or
 * the file is exchanged meanwhile.
 */
export function publishStagedFile<Written, Verified>(
  finalPath: string,
  { write, verify }: StagedContent<Written, Verified>,
  fileSystem: PublicationFileSystem = realFileSystem,
): Verified {
  const path = resolve(finalPath);
  const folder = dirname(path);
  const chain = captureFolderChain(folder, fileSystem);
  if (process.platform === 'win32') {
    byHelper(() => assertWindowsDurableMoveDirectorySync(folder));
  }
  cleanupStalePartials(folder);
  const stage = createStage(folder, fileSystem);
  try {
    const written = write(sinkOf(stage, fileSystem));
    fileSystem.fsyncSync(stage.file);
    assertStandsAt(stage.path, stage, fileSystem);
    if (statsOrNull(path, fileSystem)) throw new SecurePublicationError('destination_exists');
    assertFolderChainUnchanged(chain, fileSystem);
    giveName(stage, path, fileSystem);
    assertFolderChainUnchanged(chain, fileSystem);
    syncDirectorySync(folder, fileSystem);

    const verified = verify(fileSeekable(stage.file), written);
    assertStandsAt(path, stage, fileSystem);
    assertFolderChainUnchanged(chain, fileSystem);
    return verified;
  } catch (error) {
    withdraw(stage, path, fileSystem);
    throw error;
  } finally {
    // Open until now, so that no other file can have got its identity.
    quietly(() => fileSystem.closeSync(stage.file));
  }
}

/**
 * Removes what interrupted publications have left in a folder. Where one got as far as the final name,
 * only the second name goes: it would keep the content of a file that its owner believes deleted.
 */
export function cleanupStalePartials(folder: string, maxAgeMs = PARTIAL_MAX_AGE_MS) {
  const outcome = { removed: 0, failed: 0 };
  for (const name of namesIn(folder).filter((name) => STAGE_NAME.test(name))) {
    const path = join(folder, name);
    try {
      const stats = realFileSystem.lstatSync(path);
      if (!stats.isFile() || Date.now() - stats.mtimeMs < maxAgeMs) continue;
      realFileSystem.unlinkSync(path);
      outcome.removed += 1;
    } catch {
      outcome.failed += 1;
    }
  }
  return outcome;
}

function namesIn(folder: string): string[] {
  try {
    return realFileSystem.readdirSync(folder);
  } catch {
    return [];
  }
}

function createStage(folder: string, fileSystem: PublicationFileSystem): Stage {
  const path = join(folder, `.kestrix-${randomBytes(16).toString('hex')}.partial`);
  const file = fileSystem.openSync(path, 'wx+', 0o600);
  const { dev, ino } = realFileSystem.fstatSync(file, { bigint: true });
  return { path, file, dev, ino };
}

function sinkOf({ file }: Stage, fileSystem: PublicationFileSystem): SeekableSink {
  let unflushed = 0;
  return {
    writeAt(offset, bytes) {
      for (let done = 0; done < bytes.length; ) {
        const count = fileSystem.writeSync(file, bytes, done, bytes.length - done, offset + done);
        if (count <= 0) throw new SecurePublicationError('publication_failed');
        done += count;
      }
      unflushed += bytes.length;
      if (unflushed < FLUSHED_AT_ONCE_BYTES) return;
      fileSystem.fsyncSync(file);
      unflushed = 0;
    },
  };
}

/** Another link would let its owner change the file after it was read back. */
function assertStandsAt(path: string, stage: Stage, fileSystem: PublicationFileSystem): void {
  const stats = statsOrNull(path, fileSystem);
  if (!stats?.isFile() || stats.nlink !== 1n || !isSameFile(stats, stage)) {
    throw new SecurePublicationError('identity_changed');
  }
}

function giveName(stage: Stage, path: string, fileSystem: PublicationFileSystem): void {
  if (
    process.platform === 'win32' &&
    byHelper(() => durableMoveWindowsSync(stage.path, path, false))
  ) {
    return;
  }
  try {
    fileSystem.linkSync(stage.path, path);
  } catch (error) {
    if (errorCodeOf(error) === 'EEXIST')
      throw new SecurePublicationError('destination_exists', error);
    if (!LINKS_UNSUPPORTED.includes(errorCodeOf(error))) throw error;
    renameOverNewName(stage, path, fileSystem);
    return;
  }
  fileSystem.unlinkSync(stage.path);
}

/** A rename alone would replace what somebody else has put there in the meantime. */
function renameOverNewName(stage: Stage, path: string, fileSystem: PublicationFileSystem): void {
  try {
    fileSystem.closeSync(fileSystem.openSync(path, 'wx', 0o600));
  } catch (error) {
    if (errorCodeOf(error) === 'EEXIST')
      throw new SecurePublicationError('destination_exists', error);
    throw error;
  }
  try {
    fileSystem.renameSync(stage.path, path);
  } catch (error) {
    quietly(() => fileSystem.unlinkSync(path));
    throw error;
  }
}

/** Answers false where the program came without the helper: then files move as on other systems. */
function byHelper(move: () => void): boolean {
  try {
    move();
    return true;
  } catch (error) {
    if (!(error instanceof WindowsDurableMoveError)) throw error;
    if (error.reason === 'helper_unavailable') return false;
    const reason = error.reason === 'move_failed' ? 'publication_failed' : error.reason;
    throw new SecurePublicationError(reason, error);
  }
}

/** Takes the file away under both its names, and never one that somebody else has put there. */
function withdraw(stage: Stage, path: string, fileSystem: PublicationFileSystem): void {
  quietly(() => {
    const stats = statsOrNull(stage.path, fileSystem);
    if (stats && isSameFile(stats, stage)) fileSystem.unlinkSync(stage.path);
  });
  quietly(() => {
    assertStandsAt(path, stage, fileSystem);
    fileSystem.unlinkSync(path);
    syncDirectorySync(dirname(path), fileSystem);
  });
}

function quietly(work: () => void): void {
  try {
    work();
  } catch {
    // The failure that led here is the one to tell.
  }
}
