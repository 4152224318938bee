import { PlatformUnavailable } from './application.ts';

/** Does what the program cannot start without in its own folder; a person learns why that fails. */
export function usingFolder<T>(folder: string, work: () => T): T {
  try {
    return work();
  } catch (error) {
    throw new PlatformUnavailable(
      `The program keeps its data in ${folder}, and cannot write there: ${(error as Error).message}.`,
    );
  }
}
