export interface InProcessMutex {
  /** Resolves once everybody who asked before has released. A second release does nothing. */
  acquire(): Promise<() => void>;
  /** From the first request to the last release. */
  isHeld(): boolean;
}

/** Lets one after another in, in the order in which they asked. */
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

/** The same for work that is handed over: it runs once everything that came before has ended. */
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
