import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type { CrashEventCode } from '../../log/eventPolicies.ts';
import type { LiveLibrary } from '../liveLibrary.ts';
import type { DesktopHandlerContext } from './defineHandlers.ts';

/** What methods that export, replace or remove the library stand on. They take its locks themselves. */
export interface WholeLibraryContext extends DesktopHandlerContext {
  readonly library: LiveLibrary;
}

/** Whatever fails in the work is logged, and refused with its code. */
export async function refuseFailures<Result>(
  { log }: Pick<LiveLibrary, 'log'>,
  event: CrashEventCode,
  work: () => Promise<Result>,
): Promise<Result | Refusal> {
  try {
    return await work();
  } catch (error) {
    log(event, error);
    return refuse(error instanceof CompleteExportError ? error.code : 'storage_error');
  }
}
