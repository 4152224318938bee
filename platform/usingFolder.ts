import { PlatformUnavailable } from './application.ts';

/**
 * Does work in a folder where the program keeps its data. If the work fails, throws a
 * `PlatformUnavailable` that tells the user which folder it was and why.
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
