import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { createInProcessMutex, type InProcessMutex } from './inProcessMutex.ts';

/**
 * Keeps everybody else from writing the library while a restore replaces it or a removal deletes
 * from it.
 */
export interface StoreWriteExclusion extends InProcessMutex {
  /**
   * Throws "library_busy_restore" while somebody holds the exclusion, except inside `runExclusive`.
   */
  refuseIfBusy(): void;
  /** Allows the holder's own writes until `write` returns, so `write` must be synchronous. */
  runExclusive<T>(write: () => T): T;
}

export function createStoreWriteExclusion(): StoreWriteExclusion {
  const mutex = createInProcessMutex();
  let exclusiveDepth = 0;
  return {
    ...mutex,
    refuseIfBusy() {
      if (mutex.isHeld() && exclusiveDepth === 0) {
        throw new CompleteExportError('library_busy_restore');
      }
    },
    runExclusive(write) {
      exclusiveDepth += 1;
      try {
        return write();
      } finally {
        exclusiveDepth -= 1;
      }
    },
  };
}

export function isStoreWriteExcluded(error: unknown): boolean {
  return error instanceof CompleteExportError && error.code === 'library_busy_restore';
}
