/** What can go wrong with complete exports, restores and offboardings. Screens show most codes. */
export const COMPLETE_EXPORT_ERROR_CODES = [
  'unsupported_format',
  'resource_limit',
  'unsafe_entry',
  'manifest_mismatch',
  'component_hash_mismatch',
  'schema_invalid',
  'count_mismatch',
  'decrypt_test_failed',
  'reference_missing',
  'conflict_requires_action',
  'advisor_required',
  'library_changed_during_export',
  'preview_stale_regenerate_required',
  'export_stale_regenerate_required',
  'library_busy_restore',
  'backend_quiesce_failed',
  'activation_failed',
  'unsupported_destination',
  'activation_recovery_blocked',
  'retention_cleanup_failed',
  'retention_candidate_unverified',
  'offboarding_retry_required',
] as const;

export type CompleteExportErrorCode = (typeof COMPLETE_EXPORT_ERROR_CODES)[number];

interface FailurePlace {
  readonly storeId?: string | undefined;
  /** The archive entry in which the error occurred. */
  readonly componentPath?: string | undefined;
  /** The index of the record in its component, from 0. */
  readonly position?: number | undefined;
  readonly detail?: Readonly<Record<string, unknown>> | undefined;
}

export class CompleteExportError extends Error implements FailurePlace {
  override readonly name = 'CompleteExportError';
  readonly code: CompleteExportErrorCode;
  readonly storeId: string | undefined;
  readonly componentPath: string | undefined;
  readonly position: number | undefined;
  readonly detail: Readonly<Record<string, unknown>> | undefined;

  constructor(code: CompleteExportErrorCode, place: FailurePlace = {}) {
    super(code);
    this.code = code;
    this.storeId = place.storeId;
    this.componentPath = place.componentPath;
    this.position = place.position;
    this.detail = place.detail;
  }
}

/**
 * Adds `detail` to a `CompleteExportError`, which keeps its own code. Any other error becomes a
 * `CompleteExportError` with `code`.
 */
export function wrapNonCompleteExport(
  error: unknown,
  code: CompleteExportErrorCode,
  detail: Readonly<Record<string, unknown>>,
): CompleteExportError {
  if (!(error instanceof CompleteExportError)) return new CompleteExportError(code, { detail });
  const { storeId, componentPath, position } = error;
  const all = { ...error.detail, ...detail };
  return new CompleteExportError(error.code, { storeId, componentPath, position, detail: all });
}
