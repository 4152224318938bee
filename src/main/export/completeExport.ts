import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { ACTIVATION_JOURNAL_FILENAME } from '../library/database/libraryCore.ts';
import type { InProcessMutex } from '../waiting/inProcessMutex.ts';
import type { CompleteExportReceipt, ExportTask } from './exportLibrary.ts';
import { runInOwnThread } from './ownThread.ts';

interface ExportedLibrary extends Pick<ExportTask, 'userDataFolder' | 'exporter'> {
  /** One for all exports. Whoever replaces the library's files holds it too. */
  readonly exportMutex: InProcessMutex;
  /** The data key, in a copy that is wiped here. */
  unsealKey(): Promise<Uint8Array>;
}

/**
 * Exports the whole library while people go on working, once the exports before it have ended. It
 * refuses with a `CompleteExportError`; then nothing new stands at the destination.
 */
export async function createCompleteExport(
  { exportMutex, unsealKey, userDataFolder, exporter }: ExportedLibrary,
  { destinationPath, purpose }: Pick<ExportTask, 'destinationPath' | 'purpose'>,
): Promise<CompleteExportReceipt> {
  const release = await exportMutex.acquire();
  try {
    // Only now: a restore that was waited for may have stopped halfway, or brought another key.
    if (existsSync(join(userDataFolder, ACTIVATION_JOURNAL_FILENAME))) {
      throw new CompleteExportError('activation_recovery_blocked');
    }
    const key = await unsealKey();
    try {
      const task: ExportTask = { userDataFolder, key, exporter, destinationPath, purpose };
      return await runInOwnThread(new URL('./exportWorker.ts', import.meta.url), task);
    } finally {
      key.fill(0);
    }
  } finally {
    release();
  }
}
