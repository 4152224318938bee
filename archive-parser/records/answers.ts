import type { CompleteExportErrorCode } from '../archive/exportFailure.ts';

/** The outcome of an operation on stored records: its result, or the reason why it was refused. */
export type Answer<Value, Reason extends RefusalReason = RefusalReason> =
  { readonly ok: true; readonly value: Value } | Refusal<Reason>;

export interface Refusal<Reason extends RefusalReason = RefusalReason> {
  readonly ok: false;
  readonly reason: Reason;
}

/** The reasons for which operations on the client library and its files are refused. */
export type RefusalReason =
  | 'invalid_input'
  | 'not_found'
  | 'too_large'
  | 'corrupted'
  | 'conflict'
  | 'revision_conflict'
  | 'invalid_state'
  | 'invalid_transition'
  | 'cap_reached'
  | 'duplicate_session'
  | 'already_linked'
  | 'incomplete'
  | 'not_allowed'
  | 'storage_error'
  | 'source_invalid'
  | 'tax_year_ended'
  | 'start_year_changed'
  | 'non_actionable'
  | 'stale_claim'
  | 'provenance_mismatch'
  | 'not_accepted'
  | 'reaffirmation_required'
  | 'has_tax_checklist'
  | 'has_cpa_memo_draft'
  | 'maker_checker_required'
  | 'self_approval_attestation_required'
  | 'key_unavailable'
  | 'canceled'
  | 'write_error'
  | 'not_writable'
  | CompleteExportErrorCode;

export function answer<Value>(value: Value): { readonly ok: true; readonly value: Value } {
  return { ok: true, value };
}

export function refuse<Reason extends RefusalReason>(reason: Reason): Refusal<Reason> {
  return { ok: false, reason };
}

/** How many records of a library backup were imported, and how many were not and why. */
export interface ImportCounts {
  readonly inserted: number;
  readonly duplicates: number;
  readonly conflicts: number;
  readonly invalid: number;
}
