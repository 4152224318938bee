import { type BigIntStats, closeSync, fstatSync, openSync, statSync } from 'node:fs';
import {
  CompleteExportError,
  wrapNonCompleteExport,
} from '#archive-parser/archive/exportFailure.ts';
import { runInOwnThread } from '../export/ownThread.ts';
import { type ArchivePin, openWindowsArchivePin } from '../files/windowsArchivePin.ts';
import { isHelperUnavailable } from '../files/windowsDurableMoveError.ts';
import type { ArchiveCheck } from './archiveCheckWorker.ts';

/** The export that a deletion relies on. The file is held open until `close`. */
export interface PinnedArchive {
  /**
   * Throws unless the whole archive can be read back, its manifest has this hash, and the path
   * still leads to the same file.
   */
  verify(manifestSha256: string): Promise<void>;
  close(): Promise<void>;
}

export async function openPinnedArchive(path: string): Promise<PinnedArchive> {
  return asVerificationFailure(async () => {
    const file = openSync(path, 'r');
    try {
      const pinned = fstatSync(file, { bigint: true });
      const helper = process.platform === 'win32' ? await pinByHelper(path) : null;
      const isInPlace = async () =>
        isSameFile(statSync(path, { bigint: true }), pinned) &&
        (helper === null || (await helper.verifyIdentity()));
      return {
        verify: (manifestSha256) =>
          asVerificationFailure(async () => {
            const task: ArchiveCheck = { file };
            const entry = new URL('./archiveCheckWorker.ts', import.meta.url);
            const found = await runInOwnThread<string>(entry, task);
            if (found !== manifestSha256 || !(await isInPlace())) throw staleExport();
          }),
        async close() {
          closeSync(file);
          // The archive needs no more checks, so it does not matter if the helper fails now.
          await helper?.close().catch(() => {});
        },
      };
    } catch (error) {
      closeSync(file);
      throw error;
    }
  });
}

/**
 * On Windows, file numbers do not always reveal that a file was replaced, so a helper program
 * checks it, too. Null if this helper is missing: the file numbers then have to do.
 */
async function pinByHelper(path: string): Promise<ArchivePin | null> {
  try {
    return await openWindowsArchivePin(path);
  } catch (error) {
    if (isHelperUnavailable(error)) return null;
    throw error;
  }
}

function isSameFile(now: BigIntStats, pinned: BigIntStats): boolean {
  return now.dev === pinned.dev && now.ino === pinned.ino && now.size === pinned.size;
}

async function asVerificationFailure<Answer>(work: () => Promise<Answer>): Promise<Answer> {
  try {
    return await work();
  } catch (error) {
    const detail = { archiveVerificationFailed: true };
    throw wrapNonCompleteExport(error, 'export_stale_regenerate_required', detail);
  }
}

function staleExport(): CompleteExportError {
  return new CompleteExportError('export_stale_regenerate_required');
}
