import type { Refusal, RefusalReason } from '#archive-parser/records/answers.ts';
import type {
  ReviewDismissReason,
  ReviewInvalidationReason,
  ReviewQueueStatus,
  ReviewQueueValidityState,
  ReviewResolutionCode,
} from '#archive-parser/records/monitoring/reviewQueueChoices.ts';
import type { ReviewQueueHistoryEntry } from '#archive-parser/records/monitoring/reviewQueueItem.ts';
import type { ReviewQueueValidity } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import type { InsightCard, InsightEvidence } from '#engine/insights/card.ts';
import type { WrittenFile } from '#window-bridge/writtenFile.ts';
import { shortDay } from '../shortDay.ts';
import type { ReviewEvaluationFailure } from './reviewEvaluation.ts';

export const STATUS_LABELS: Readonly<Record<ReviewQueueStatus, string>> = {
  open: 'Open',
  'in-review': 'In review',
  resolved: 'Resolved',
  dismissed: 'Dismissed',
};

export const CONFIDENCE_LABELS: Readonly<Record<InsightCard['confidence'], string>> = {
  high: 'High',
  medium: 'Medium',
  low: 'Low',
};

export const VALIDITY_LABELS: Readonly<Record<ReviewQueueValidityState, string>> = {
  current: 'Current',
  stale: 'Outdated',
  superseded: 'Superseded',
  'source-error': 'Unreadable',
};

export const DISMISS_REASON_LABELS: Readonly<Record<ReviewDismissReason, string>> = {
  'not-applicable': 'It does not apply',
  'already-handled': 'It was already handled',
  'client-declined': 'The client declined',
  other: 'Another reason',
};

export const RESOLUTION_LABELS: Readonly<Record<ReviewResolutionCode, string>> = {
  'reviewed-no-change': 'Reviewed, nothing to change',
  'plan-updated': 'The plan was updated',
  'decision-recorded': 'A decision was recorded',
  other: 'Something else',
};

const REASONS: Readonly<Record<ReviewInvalidationReason, string>> = {
  'source-entry-unreadable': 'The scan that found this cannot be read.',
  'source-card-changed': 'What the scan has stored is not what it found.',
  'current-plan-missing': 'The client has no plan any more.',
  'current-plan-corrupted': 'The client’s newest plan cannot be read.',
  'plan-inputs-changed': 'The plan has changed since the scan.',
  'engine-version-changed': 'The planner’s rules were updated after the scan.',
  'projection-start-year-changed': 'Another year has begun since the scan.',
};

/**
 * Why a finding may no longer hold, and what the next scan said of it. Empty for one that holds.
 */
export function validitySentences({
  state,
  reasons,
  replacementItemId,
}: ReviewQueueValidity): string {
  const verdict = replacementItemId
    ? 'A newer scan has found this again.'
    : 'A newer scan does not find this any more.';
  const sentences = reasons.map((reason) => REASONS[reason]);
  return (state === 'superseded' ? [verdict, ...sentences] : sentences).join(' ');
}

/** Whether to offer a new scan: there is a reason to doubt the finding, and a readable plan. */
export function canScanAgain({ reasons, currentPlanSha256 }: ReviewQueueValidity): boolean {
  return reasons.length > 0 && currentPlanSha256 !== null;
}

/** Turns the id of a detector into its label: "asset-location" becomes "Asset location". */
export function detectorLabel(id: string): string {
  return id.charAt(0).toUpperCase() + id.slice(1).replaceAll('-', ' ');
}

/**
 * The label for the amount in a finding about Medicare premiums: "Medicare premium cliff in 2028
 * (2028 dollars)". Null for findings of other detectors.
 */
export function premiumCliffLabel(
  detectorId: string | null,
  evidence: readonly InsightEvidence[],
): string | null {
  if (detectorId !== 'irmaa-tier-edge') return null;
  const year = premiumCliff(evidence)?.label.slice(-4);
  return year
    ? `Medicare premium cliff in ${year} (${year} dollars)`
    : 'Medicare premium cliff (dollars of the premium year)';
}

export const premiumCliff = (evidence: readonly InsightEvidence[]): InsightEvidence | undefined =>
  evidence.find(({ label }) => /^Medicare premium cliff in \d{4}$/.test(label));

export function historyLabel(entry: ReviewQueueHistoryEntry): string {
  switch (entry.kind) {
    case 'discovered':
      return 'Finding discovered';
    case 'status-changed':
      return `Status changed from ${STATUS_LABELS[entry.from]} to ${STATUS_LABELS[entry.to]}`;
    case 'assigned':
      return entry.to ? `Assigned to ${entry.to}` : 'Assignment cleared';
    case 'review-date-changed':
      return `Review date changed to ${shortDay(entry.to)}`;
    case 'snoozed':
      return `Snoozed until ${shortDay(entry.to)}`;
    case 'snooze-cleared':
      return 'Snooze cleared';
    case 'note-added':
      return 'Note added';
    case 'dismissed':
      return `Dismissed: ${entry.dismissal.reason}`;
    case 'resolved':
      return `Resolved: ${entry.resolution.code}`;
    case 'reopened':
      return `Reopened from ${entry.from}`;
    case 'resolution-link-changed':
      return entry.to ? 'Resolution link saved' : 'Resolution link cleared';
  }
}

const REFUSALS: { readonly [Reason in RefusalReason]?: string } = {
  invalid_input: 'That change is not complete, or changes nothing.',
  not_found: 'This finding is no longer in the queue.',
  corrupted: 'This finding cannot be read.',
  revision_conflict:
    'This finding has changed meanwhile. Look at it again, then repeat your change.',
  invalid_transition: 'A finding in this state does not allow that change.',
  cap_reached: 'This finding has no room for more notes or changes.',
  source_invalid: 'This finding is no longer current, so it cannot be evaluated.',
  library_busy_restore: 'A backup is being restored. Try again when it is done.',
};

export const queueRefusalNotice = (reason: RefusalReason): string =>
  REFUSALS[reason] ?? 'The review queue could not be reached. Try again.';

export const EVALUATION_FAILURES: Readonly<Record<ReviewEvaluationFailure, string>> = {
  not_supported: 'This finding does not support an impact evaluation.',
  timeout: 'Impact evaluation timed out. No changes were saved.',
  cancelled: 'Impact evaluation was canceled.',
  invalid_source: 'This finding is no longer current, so it cannot be evaluated.',
  version_mismatch: 'This finding was created with different detector or engine rules.',
  evaluation_failed: 'Impact evaluation could not be completed. No changes were saved.',
};

const REPORT_REFUSALS: { readonly [Reason in RefusalReason]?: string } = {
  canceled: 'Export canceled.',
  invalid_input: 'No findings were available to export.',
  cap_reached:
    'This selection exceeds the export size limit. Narrow the filters and export fewer findings.',
  not_found: 'A selected finding is no longer available. Refresh and try again.',
  corrupted: 'A selected finding could not be exported. Run a new scan for that client.',
  write_error: 'The report could not be written.',
};

export function reportNotice(saved: WrittenFile | Refusal): string {
  if (saved.ok) return `Report saved as ${saved.name}.`;
  return REPORT_REFUSALS[saved.reason] ?? 'The review queue could not be reached. Try again.';
}
