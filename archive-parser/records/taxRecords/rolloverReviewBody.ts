import * as z from 'zod';
import { same } from '#engine/foundation/plainData.ts';
import type { RefusalReason } from '../answers.ts';
import { areDistinct } from '../recordKinds.ts';
import {
  MAX_ROLLOVER_COVERED_MEMOS,
  MAX_ROLLOVER_REVIEW_JSON_CHARS,
  MAX_ROLLOVER_REVIEW_TEXT_CHARS,
} from '../recordLimits.ts';
import type { TaxChecklistBody } from './taxChecklistBody.ts';
import { comparedRun } from './taxChecklistInputs.ts';
import {
  actorOrNull,
  engineVersion,
  enteredText,
  fingerprint,
  instant,
  jsonText,
  lawYearProvenance,
  readAs,
  recordId,
  revision,
  sha256,
} from './taxRecordFields.ts';

export const ROLLOVER_REVIEW_FORMAT_VERSION = 1;

const coveredMemoIds = z.array(recordId).max(MAX_ROLLOVER_COVERED_MEMOS).refine(areDistinct);

const createInput = z.strictObject({
  priorChecklistId: recordId,
  coveredMemoIds,
  ...comparedRun(MAX_ROLLOVER_REVIEW_JSON_CHARS),
});

const updateInput = z.strictObject({
  expectedRevision: revision,
  note: enteredText(MAX_ROLLOVER_REVIEW_TEXT_CHARS),
  /** When the review was discussed with the household. */
  acknowledgedAtIso: instant.nullable(),
});

export type RolloverReviewCreateInput = z.output<typeof createInput>;
export type RolloverReviewUpdateInput = z.output<typeof updateInput>;

// The `clean…Input` functions return null if the input is invalid or has an unknown member.

export const cleanCreateRolloverReviewInput = (value: unknown) => readAs(createInput, value);
export const cleanUpdateRolloverReviewInput = (value: unknown) => readAs(updateInput, value);

const documentText = jsonText(MAX_ROLLOVER_REVIEW_JSON_CHARS);

export const rolloverReviewBodySchema = z.object({
  formatVersion: z.literal(ROLLOVER_REVIEW_FORMAT_VERSION),
  reviewId: recordId,
  clientId: recordId,
  planId: recordId,
  baselineId: recordId,
  priorChecklistId: recordId,
  priorChecklistRevision: revision,
  priorEvaluationHash: fingerprint,
  priorViewHash: fingerprint,
  priorTradeoffsHash: fingerprint,
  priorLawYearProvenance: lawYearProvenance,
  priorEngineVersion: engineVersion,
  priorCreatedAtIso: instant,
  /** The checklist's memos that were finalized when the review was created. */
  coveredMemoIds,
  freshEvaluationHash: fingerprint,
  freshViewHash: fingerprint,
  freshTradeoffsHash: fingerprint,
  freshLawYearProvenance: lawYearProvenance,
  freshEngineVersion: engineVersion,
  freshBaselineSnapshotHash: fingerprint,
  freshProposalSnapshotHash: fingerprint,
  freshPlanDocumentSha256: sha256,
  dispositionsSha256: sha256,
  evaluationJson: documentText,
  viewJson: documentText,
  tradeoffsJson: documentText,
  dispositionsJson: documentText,
  note: z.string().max(MAX_ROLLOVER_REVIEW_TEXT_CHARS),
  acknowledgedAtIso: instant.nullable(),
  actor: actorOrNull,
  revision,
  createdAtIso: instant,
  updatedAtIso: instant,
});

/**
 * The comparison of a checklist with a later run for the same plan. The later run used the engine
 * and law of its own time.
 */
export type RolloverReviewBody = z.output<typeof rolloverReviewBodySchema>;

type LongMember = 'evaluationJson' | 'viewJson' | 'tradeoffsJson' | 'dispositionsJson';

export interface RolloverReviewSummary
  extends Omit<RolloverReviewBody, 'formatVersion' | 'reviewId' | LongMember> {
  readonly id: string;
  readonly corrupted?: true;
}

/** A review in the form that the window, exports and backups use. */
export interface RolloverReviewRecord
  extends RolloverReviewSummary,
    Pick<RolloverReviewBody, LongMember> {}

export function rolloverReviewRecord({
  formatVersion: _,
  reviewId: id,
  ...review
}: RolloverReviewBody): RolloverReviewRecord {
  return { id, ...review };
}

export function rolloverReviewSummary(body: RolloverReviewBody): RolloverReviewSummary {
  const {
    evaluationJson: _evaluation,
    viewJson: _view,
    tradeoffsJson: _tradeoffs,
    dispositionsJson: _dispositions,
    ...summary
  } = rolloverReviewRecord(body);
  return summary;
}

/** The members by which an import recognizes a review that is already there. */
export const ROLLOVER_REVIEW_PERSIST_KEYS = [
  'id',
  ...Object.keys(rolloverReviewBodySchema.shape).filter(
    (name) => !['formatVersion', 'reviewId'].includes(name),
  ),
];

/** Once `acknowledgedAtIso` is set, it cannot be changed. */
export function applyRolloverReviewUpdate(
  body: RolloverReviewBody,
  { expectedRevision, note, acknowledgedAtIso }: RolloverReviewUpdateInput,
  atIso: string,
): RolloverReviewBody | RefusalReason {
  if (body.revision !== expectedRevision) return 'revision_conflict';
  const wasAcknowledged = body.acknowledgedAtIso !== null;
  if (wasAcknowledged && acknowledgedAtIso !== body.acknowledgedAtIso) return 'conflict';
  return { ...body, note, acknowledgedAtIso, revision: body.revision + 1, updatedAtIso: atIso };
}

/** Returns what a review copies from its checklist, except for the revision, which may change. */
export function priorPins(checklist: TaxChecklistBody) {
  return {
    priorChecklistId: checklist.checklistId,
    clientId: checklist.clientId,
    planId: checklist.planId,
    baselineId: checklist.baselineId,
    priorEvaluationHash: checklist.evaluationHash,
    priorViewHash: checklist.viewHash,
    priorTradeoffsHash: checklist.tradeoffsHash,
    priorLawYearProvenance: checklist.lawYearProvenance,
    priorEngineVersion: checklist.engineVersion,
    priorCreatedAtIso: checklist.createdAtIso,
  };
}

/** Whether a review is about this checklist, which may have changed since. */
export function priorPinsBindChecklist(
  review: RolloverReviewBody,
  checklist: TaxChecklistBody,
): boolean {
  const pins = Object.entries(priorPins(checklist)) as [keyof RolloverReviewBody, unknown][];
  return (
    review.priorChecklistRevision <= checklist.revision &&
    pins.every(([member, value]) => same(review[member], value))
  );
}
