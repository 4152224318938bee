import { useEffect } from 'react';

let completion: Promise<void> = Promise.resolve();

/** For whoever prints the report that the window shows. */
export const reportIsComplete = (): Promise<void> => completion;

/** Says that the report on the screen still lacks something that it is about to say. */
export function useIncompleteReport(isIncomplete: boolean): void {
  useEffect(() => {
    if (!isIncomplete) return;
    const { promise, resolve } = Promise.withResolvers<void>();
    completion = promise;
    return resolve;
  }, [isIncomplete]);
}
