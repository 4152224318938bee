import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { createInProcessMutex, type InProcessMutex } from '../waiting/inProcessMutex.ts';

/** Keeps everybody else from writing the library while a restore or an offboarding replaces it. */
export interface StoreWriteExclusion extends InProcessMutex {
  isHeld(): boolean;
  /** Throws "library_busy_restore" while somebody holds it, except inside `runExclusive`. */
  refuseIfBusy(): void;
  /** For the holder's own writes. Work that goes on after `write` has returned is refused again. */
  runExclusive<T>(write: () => T): T;
}

export function createStoreWriteExclusion(): StoreWriteExclusion {
  const mutex = createInProcessMutex();
  let holders = 0;
  let exclusiveDepth = 0;
  return {
    async acquire() {
      // At once, so that nothing is written between the request and its grant.
      holders += 1;
      const release = await mutex.acquire();
      let isReleased = false;
      return () => {
        if (isReleased) return;
        isReleased = true;
        holders -= 1;
        release();
      };
    },
    isHeld: () => holders > 0,
    refuseIfBusy() {
      if (holders > 0 && exclusiveDepth === 0) {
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
