import { useEffect } from 'react';

let completion: Promise<void> = Promise.resolve();

/** Resolves when the report in the window is complete. Wait for it before printing. */
export const reportIsComplete = (): Promise<void> => completion;

/** Marks the report in the window as incomplete while something in it is still being computed. */
export function useIncompleteReport(isIncomplete: boolean): void {
  useEffect(() => {
    if (!isIncomplete) return;
    const { promise, resolve } = Promise.withResolvers<void>();
    completion = promise;
    return resolve;
  }, [isIncomplete]);
}
