import { PlatformUnavailable } from './application.ts';

/**
 * Does work in the program's own folder that the program cannot start without. If the work fails,
 * the user is told which folder it was and why.
 */
export function usingFolder<T>(folder: string, work: () => T): T {
  try {
    return work();
  } catch (error) {
    throw new PlatformUnavailable(
      `The program keeps its data in ${folder}, and cannot write there: ${(error as Error).message}.`,
    );
  }
}
