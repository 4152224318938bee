import {
  CompleteExportError,
  type CompleteExportErrorCode,
} from '#archive-parser/archive/exportFailure.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import type { CrashEventCode } from '../log/eventPolicies.ts';
import type { PreviewTokenStore } from './previewTokens.ts';

/** What a page asks for, be it a preview or the restore itself. */
export interface RestoreRequest {
  /** Where its page stands. */
  readonly window: AppWindow;
  /** Whose restore it is, where somebody has said who works here. */
  readonly actor: AdvisorIdentity | null;
  /** Cancels what can still be cancelled. */
  readonly signal?: AbortSignal;
}

/** What answers it. */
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
