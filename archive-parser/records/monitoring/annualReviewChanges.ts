/*
 * Makes every new state of a review as a fresh body sealed with a digest, leaving the body passed
 * in as it was. A review starts as a draft at revision 1, and each later change goes through
 * `changed`, which raises the revision, records who made it and when, and seals the result again.
 * Changes whose input has an expected revision are first checked against the status and revision
 * of the body. A refusal is returned as a reason instead of being thrown, so callers must tell a
 * string from a body.
 */
import type { RefusalReason } from '../answers.ts';
import { jsonDigest } from '../recordDigests.ts';
import { MAX_ANNUAL_REVIEW_ATTACHMENTS } from '../recordLimits.ts';
import {
  ANNUAL_REVIEW_FORMAT_VERSION,
  type AnnualReviewAttachment,
  type AnnualReviewBody,
  type AnnualReviewInput,
  type AnnualReviewOutcome,
  type AnnualReviewSourceCapture,
  type AnnualReviewTemplateSnapshot,
  hasAnnualReviewShape,
} from './annualReviewBody.ts';
import type { ReviewQueueItemSummary } from './reviewQueueValidity.ts';

/**
 * Who makes a change, and when. One value serves the whole change, so the update, outcome, capture
 * and finalizing times it sets are all equal.
 */
export interface AnnualReviewChangeMade {
  readonly actor: string | null;
  readonly atIso: string;
}

interface Seen {
  readonly expectedRevision: number;
}

/**
 * Everything that the digest covers. The digest cannot cover itself.
 */
type Content = Omit<AnnualReviewBody, 'sealedSha256'>;

/**
 * The content must not still have an old `sealedSha256`. It would go into the new digest, and
 * `isAnnualReviewBody`, which leaves it out, would then reject the body.
 */
export function withAnnualReviewDigest(content: Content): AnnualReviewBody {
  return { ...content, sealedSha256: jsonDigest(content) };
}

/**
 * Checks the shape first, then computes the digest again. A body that was changed without being
 * sealed again fails here.
 */
export function isAnnualReviewBody(value: unknown): value is AnnualReviewBody {
  if (!hasAnnualReviewShape(value)) return false;
  const { sealedSha256, ...content } = value;
  return sealedSha256 === jsonDigest(content);
}

/**
 * The ids of the template and the scan session are left out because the snapshot and the capture
 * take their place.
 */
interface NewReview extends Omit<AnnualReviewInput<'create'>, 'templateId' | 'sourceSessionId'> {
  readonly reviewId: string;
  readonly templateSnapshot: AnnualReviewTemplateSnapshot;
  readonly sourceCapture: AnnualReviewSourceCapture;
}

/**
 * Gives each check of the snapshot a pending outcome in template order, so that later outcomes
 * only replace entries and never add any.
 */
export function createAnnualReviewBody(
  { reviewId, clientId, templateSnapshot, sourceCapture, owner, reviewDate }: NewReview,
  { actor, atIso }: AnnualReviewChangeMade,
): AnnualReviewBody {
  return withAnnualReviewDigest({
    formatVersion: ANNUAL_REVIEW_FORMAT_VERSION,
    reviewId,
    clientId,
    status: 'draft',
    templateSnapshot,
    sourceCapture,
    owner,
    reviewDate,
    checkOutcomes: templateSnapshot.checks.map(({ id }) => ({
      checkId: id,
      outcome: { state: 'pending' },
    })),
    completionNarrative: '',
    attachments: [],
    attachmentSnapshots: [],
    completionSummary: null,
    actor,
    finalizedBy: null,
    revision: 1,
    createdAtIso: atIso,
    updatedAtIso: atIso,
    finalizedAtIso: null,
  });
}

/**
 * Why a review cannot be changed: it is finalized, or it has changed since the user saw it. Null if
 * it can be changed.
 */
export function annualReviewRefusal(
  { status, revision }: AnnualReviewBody,
  { expectedRevision }: Seen,
): 'invalid_state' | 'revision_conflict' | null {
  // The status comes first, so a finalized review gives `invalid_state` whatever revision was
  // seen. A draft at revision 5 that was seen at 4 gives `revision_conflict`.
  if (status !== 'draft') return 'invalid_state';
  return revision === expectedRevision ? null : 'revision_conflict';
}

export function updateAnnualReviewDraft(
  body: AnnualReviewBody,
  input: AnnualReviewInput<'update'>,
  made: AnnualReviewChangeMade,
): AnnualReviewBody | RefusalReason {
  // The expected revision serves only the comparison and must not end up in the sealed body.
  const { expectedRevision: _, ...details } = input;
  return annualReviewRefusal(body, input) ?? changed(body, details, made);
}

export function setAnnualReviewOutcome(
  body: AnnualReviewBody,
  checkId: string,
  input: AnnualReviewInput<'setOutcome'>,
  made: AnnualReviewChangeMade,
): AnnualReviewBody | RefusalReason {
  const reason = annualReviewRefusal(body, input);
  if (reason) return reason;
  // Looked up in the snapshot, so the check's requirement is the one that held when the review was
  // created.
  const check = body.templateSnapshot.checks.find(({ id }) => id === checkId);
  if (!check) return 'invalid_input';
  // Only optional checks can be skipped.
  if (input.outcome.state === 'skipped' && check.requirement === 'required') return 'invalid_input';
  const outcome = stamped(input.outcome, made);
  // Replaces the whole entry, so nothing of the previous outcome remains, and keeps the order.
  const checkOutcomes = body.checkOutcomes.map((entry) =>
    entry.checkId === checkId ? { checkId, outcome } : entry,
  );
  return changed(body, { checkOutcomes }, made);
}

/**
 * The actor and time come last in each object and so override any in the outcome. A pending
 * outcome gets neither, so going back to pending also removes the earlier stamp.
 */
function stamped(
  outcome: AnnualReviewOutcome,
  { actor, atIso }: AnnualReviewChangeMade,
): AnnualReviewOutcome {
  switch (outcome.state) {
    case 'pending':
      return outcome;
    case 'completed':
      return { ...outcome, completedBy: actor, completedAtIso: atIso };
    case 'skipped':
      return { ...outcome, skippedBy: actor, skippedAtIso: atIso };
  }
}

/** Data that is copied into a review as evidence. */
export type AnnualReviewEvidence =
  | { readonly kind: 'scan-session'; readonly source: AnnualReviewSourceCapture }
  | { readonly kind: 'review-queue-item'; readonly item: ReviewQueueItemSummary };

export function attachToAnnualReview(
  body: AnnualReviewBody,
  evidence: AnnualReviewEvidence,
  made: AnnualReviewChangeMade,
): AnnualReviewBody | RefusalReason {
  const { kind, id } = attachmentOf(evidence, made.atIso);
  // Attaching the same thing twice is refused here, whereas finalizing replaces it.
  if (placeOf(body, kind, id) >= 0) return 'invalid_state';
  const attached = withEvidence(body, [evidence], made.atIso);
  return attached ? changed(body, attached, made) : 'cap_reached';
}

export function detachFromAnnualReview(
  body: AnnualReviewBody,
  input: AnnualReviewInput<'detach'>,
  made: AnnualReviewChangeMade,
): AnnualReviewBody | RefusalReason {
  const reason = annualReviewRefusal(body, input);
  if (reason) return reason;
  const place = placeOf(body, input.kind, input.id);
  if (place < 0) return 'not_found';
  // Both lists must lose the same position, or later snapshots would belong to the wrong
  // attachments. `toSpliced` returns new arrays and leaves the body's own untouched.
  const attachments = body.attachments.toSpliced(place, 1);
  const attachmentSnapshots = body.attachmentSnapshots.toSpliced(place, 1);
  return changed(body, { attachments, attachmentSnapshots }, made);
}

/**
 * Two parallel lists: the snapshot at a position is the evidence that the attachment at that
 * position describes.
 */
type Attached = Pick<AnnualReviewBody, 'attachments' | 'attachmentSnapshots'>;

/**
 * Adds evidence to the attachments of a review. What is already attached is replaced by its current
 * state. Null if there are too many attachments.
 */
function withEvidence(
  body: AnnualReviewBody,
  added: readonly AnnualReviewEvidence[],
  atIso: string,
): Attached | null {
  const attachments = [...body.attachments];
  const attachmentSnapshots = [...body.attachmentSnapshots];
  for (const evidence of added) {
    const attachment = attachmentOf(evidence, atIso);
    // Searches the growing copy, so evidence that occurs twice in `added` also takes up one place
    // only.
    const known = placeOf({ attachments }, attachment.kind, attachment.id);
    // With two attachments, known evidence at position 0 is replaced there, while new evidence
    // goes to position 2, the end.
    const place = known < 0 ? attachments.length : known;
    attachments[place] = attachment;
    attachmentSnapshots[place] = evidence;
  }
  // Tested after merging, so replacements do not count towards the limit, and a list exactly at
  // the limit is accepted.
  return attachments.length > MAX_ANNUAL_REVIEW_ATTACHMENTS
    ? null
    : { attachments, attachmentSnapshots };
}

/**
 * The digest covers the evidence together with its kind, but not the capture time.
 */
function attachmentOf(evidence: AnnualReviewEvidence, atIso: string): AnnualReviewAttachment {
  const id = evidence.kind === 'scan-session' ? evidence.source.sessionId : evidence.item.id;
  return { kind: evidence.kind, id, sha256: jsonDigest(evidence), capturedAtIso: atIso };
}

/**
 * Kind and id together identify an attachment; the same id under another kind is a different one.
 * Returns -1 if there is none.
 */
function placeOf(
  { attachments }: Pick<AnnualReviewBody, 'attachments'>,
  kind: AnnualReviewAttachment['kind'],
  id: string,
): number {
  return attachments.findIndex((one) => one.kind === kind && one.id === id);
}

/**
 * Finalizes a review, and attaches its scan and the current state of the findings that its template
 * covers.
 */
export function finalizeAnnualReviewBody(
  body: AnnualReviewBody,
  items: readonly ReviewQueueItemSummary[],
  made: AnnualReviewChangeMade,
): AnnualReviewBody | RefusalReason {
  const { actor, atIso } = made;
  const evidence: AnnualReviewEvidence[] = [
    { kind: 'scan-session', source: body.sourceCapture },
    ...items.map((item) => ({ kind: 'review-queue-item', item }) as const),
  ];
  const attached = withEvidence(body, evidence, atIso);
  if (!attached) return 'cap_reached';
  // Uses the count after merging. If the scan and one item were attached before, finalizing with
  // that item and two others gives 4.
  const summary = completionSummaryOf(body, items, attached.attachments.length, atIso);
  // The summary's digest is computed before it is added to the summary. The seal of the body then
  // covers both.
  return changed(
    body,
    {
      ...attached,
      status: 'finalized',
      completionSummary: { ...summary, summarySha256: jsonDigest(summary) },
      finalizedBy: actor,
      finalizedAtIso: atIso,
    },
    made,
  );
}

/**
 * `findings`, `noFindings` and `notEvaluable` divide up the detector attempts, but `unavailable`
 * is counted separately and overlaps them. An unavailable detector without cards counts under both
 * `notEvaluable` and `unavailable`.
 */
function completionSummaryOf(
  { templateSnapshot, checkOutcomes, sourceCapture }: AnnualReviewBody,
  queueItems: readonly ReviewQueueItemSummary[],
  attachmentCount: number,
  capturedAtIso: string,
) {
  const { checks } = templateSnapshot;
  const { detectorAttempts: attempts } = sourceCapture;
  const observed = countsOf(attempts.map(({ observation }) => observation.state));
  // Also used for the follow-ups: two items `open` and one `in-review` give 3.
  const statuses = countsOf(queueItems.map(({ status }) => status));
  const requiredChecks = checks.filter(({ requirement }) => requirement === 'required').length;
  return {
    capturedAtIso,
    queueItems,
    queueStatusCounts: statuses,
    queueValidityCounts: countsOf(queueItems.map(({ validity }) => validity.state)),
    outcomeCounts: countsOf(
      checkOutcomes.map(({ outcome }) =>
        outcome.state === 'completed' ? outcome.conclusion : outcome.state,
      ),
    ),
    requiredChecks,
    optionalChecks: checks.length - requiredChecks,
    findings: observed['findings'] ?? 0,
    noFindings: observed['no-finding'] ?? 0,
    notEvaluable: observed['not-evaluable'] ?? 0,
    unavailable: attempts.filter(({ availability }) => availability.state === 'unavailable').length,
    openFollowUps: (statuses['open'] ?? 0) + (statuses['in-review'] ?? 0),
    attachmentCount,
  };
}

/**
 * Words that do not occur are absent rather than 0, which is why readers of single counts add `??
 * 0`. The words a, b, a give 2 for a and 1 for b.
 */
function countsOf(words: readonly string[]): Partial<Record<string, number>> {
  const counts: Partial<Record<string, number>> = {};
  for (const word of words) counts[word] = (counts[word] ?? 0) + 1;
  return counts;
}

/**
 * Takes the old digest off, applies the change and seals the result.
 */
function changed(
  { sealedSha256: _, ...body }: AnnualReviewBody,
  change: Partial<Content>,
  { actor, atIso }: AnnualReviewChangeMade,
): AnnualReviewBody {
  const revision = body.revision + 1;
  // The actor, revision and time come after `change`, so a change cannot set them itself.
  return withAnnualReviewDigest({ ...body, ...change, actor, revision, updatedAtIso: atIso });
}
