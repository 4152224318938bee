import {
  CompleteExportError,
  type CompleteExportErrorCode,
} from '#archive-parser/archive/exportFailure.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import type { CrashEventCode } from '../log/eventPolicies.ts';
import type { PreviewTokenStore } from './previewTokens.ts';

/** A page's request for a preview or for the restore itself. */
export interface RestoreRequest {
  /** The window whose page sent the request. */
  readonly window: AppWindow;
  /** The adviser who restores. Null if nobody has said who works here. */
  readonly actor: AdvisorIdentity | null;
  /** Cancels the request, unless the library is already being replaced. */
  readonly signal?: AbortSignal;
}

/** The library to restore into, and its previews. */
export interface Restoring {
  readonly library: LiveLibrary;
  readonly tokens: PreviewTokenStore;
}

export type RestoreRefusal = CompleteExportErrorCode | 'storage_error' | 'canceled';

export function refusalOf(
  error: unknown,
  { signal }: RestoreRequest,
  { log }: LiveLibrary,
  event: CrashEventCode,
): RestoreRefusal {
  if (signal?.aborted && error === signal.reason) return 'canceled';
  if (error instanceof CompleteExportError) return error.code;
  log(event, error);
  return 'storage_error';
}
