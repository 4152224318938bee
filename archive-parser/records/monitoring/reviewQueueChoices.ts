// Do not change these words, because most of them are stored or exported. New ones may be added.

export const REVIEW_QUEUE_STATUSES = ['open', 'in-review', 'resolved', 'dismissed'] as const;
export type ReviewQueueStatus = (typeof REVIEW_QUEUE_STATUSES)[number];

/** In the order in which they are offered. The last one needs a detail. */
export const REVIEW_DISMISS_REASONS = [
  'not-applicable',
  'already-handled',
  'client-declined',
  'other',
] as const;
export type ReviewDismissReason = (typeof REVIEW_DISMISS_REASONS)[number];

/** In the order in which they are offered. The last one needs a detail. */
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
