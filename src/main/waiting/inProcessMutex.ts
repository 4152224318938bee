export interface InProcessMutex {
  /**
   * Waits until all earlier holders have released the mutex. Returns the function that releases it
   * again; calling that twice does no harm.
   */
  acquire(): Promise<() => void>;
  /** Whether anybody holds the mutex or waits for it. */
  isHeld(): boolean;
}

/** Creates a mutex that admits one holder at a time, in the order of their requests. */
export function createInProcessMutex(): InProcessMutex {
  let last = Promise.resolve();
  let holders = 0;
  return {
    async acquire() {
      holders += 1;
      const before = last;
      const turn = Promise.withResolvers<void>();
      last = turn.promise;
      await before;
      let isReleased = false;
      return () => {
        if (isReleased) return;
        isReleased = true;
        holders -= 1;
        turn.resolve();
      };
    },
    isHeld: () => holders > 0,
  };
}

/**
 * Returns a function that runs one task at a time. Each task waits until all earlier ones have
 * ended.
 */
export function oneAtATime(): <T>(work: () => T | Promise<T>) => Promise<T> {
  const mutex = createInProcessMutex();
  return async (work) => {
    const release = await mutex.acquire();
    try {
      return await work();
    } finally {
      release();
    }
  };
}
