// What an adviser can say of a finding, and what the program says of it. All of it is stored or
// exported: a word may be added, none may change.

export const REVIEW_QUEUE_STATUSES = ['open', 'in-review', 'resolved', 'dismissed'] as const;
export type ReviewQueueStatus = (typeof REVIEW_QUEUE_STATUSES)[number];

/** The first is offered first; the last asks for a detail. */
export const REVIEW_DISMISS_REASONS = [
  'not-applicable',
  'already-handled',
  'client-declined',
  'other',
] as const;
export type ReviewDismissReason = (typeof REVIEW_DISMISS_REASONS)[number];

/** The same order. */
export const REVIEW_RESOLUTION_CODES = [
  'reviewed-no-change',
  'plan-updated',
  'decision-recorded',
  'other',
] as const;
export type ReviewResolutionCode = (typeof REVIEW_RESOLUTION_CODES)[number];

export type ReviewQueueValidityState = 'current' | 'stale' | 'superseded' | 'source-error';

/** Why a finding may no longer hold. */
export type ReviewInvalidationReason =
  | 'source-entry-unreadable'
  | 'source-card-changed'
  | 'current-plan-missing'
  | 'current-plan-corrupted'
  | 'plan-inputs-changed'
  | 'engine-version-changed'
  | 'projection-start-year-changed';

export const REVIEW_REPORT_KINDS = ['current-csv', 'audit-json'] as const;
export type ReviewReportKind = (typeof REVIEW_REPORT_KINDS)[number];
