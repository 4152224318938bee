export interface InProcessMutex {
  /** Resolves once everybody who asked before has released. A second release does nothing. */
  acquire(): Promise<() => void>;
}

/** Lets one after another in, in the order in which they asked. */
export function createInProcessMutex(): InProcessMutex {
  let last = Promise.resolve();
  return {
    async acquire() {
      const before = last;
      const turn = Promise.withResolvers<void>();
      last = turn.promise;
      await before;
      return turn.resolve;
    },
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
