import * as z from 'zod';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { areDistinct, isIsoCivilDate } from '../recordKinds.ts';
import {
  MAX_ANNUAL_REVIEW_ATTACHMENTS,
  MAX_ANNUAL_REVIEW_OWNER_CHARS,
  MAX_ANNUAL_REVIEW_TEXT_CHARS,
} from '../recordLimits.ts';
import {
  actorOrNull,
  enteredText,
  instant,
  recordId,
  revision,
  sha256,
  storedText,
} from '../taxRecords/taxRecordFields.ts';
import { annualReviewTemplateShape } from './annualReviewTemplateRules.ts';

export const ANNUAL_REVIEW_FORMAT_VERSION = 1;

const ANNUAL_REVIEW_CONCLUSIONS = [
  'satisfied',
  'follow-up-recorded',
  'not-applicable',
  'exception-accepted',
] as const;
export type AnnualReviewConclusion = (typeof ANNUAL_REVIEW_CONCLUSIONS)[number];

/** Whether the conclusion needs a note, because it does not explain itself. */
export function needsNote(conclusion: AnnualReviewConclusion): boolean {
  return conclusion === 'not-applicable' || conclusion === 'exception-accepted';
}

const isFilled = (text: string) => text !== '';

/**
 * Builds the schema for the outcome of a check. `text` is the schema for its texts, either as
 * somebody enters them or as they are stored.
 */
const outcomeWith = (text: z.ZodType<string>) =>
  z.discriminatedUnion('state', [
    z.strictObject({ state: z.literal('pending') }),
    z
      .strictObject({
        state: z.literal('completed'),
        conclusion: z.enum(ANNUAL_REVIEW_CONCLUSIONS),
        note: text,
        completedBy: actorOrNull,
        completedAtIso: z.string(),
      })
      .refine(({ conclusion, note }) => note !== '' || !needsNote(conclusion)),
    z.strictObject({
      state: z.literal('skipped'),
      reason: text.refine(isFilled),
      skippedBy: actorOrNull,
      skippedAtIso: z.string(),
    }),
  ]);

const outcome = outcomeWith(storedText(MAX_ANNUAL_REVIEW_TEXT_CHARS));
export type AnnualReviewOutcome = Readonly<z.output<typeof outcome>>;

const ANNUAL_REVIEW_ATTACHMENT_KINDS = [
  'scan-session',
  'review-queue-item',
  'review-queue-current-csv',
  'review-queue-audit-json',
] as const;
const attachmentKind = z.enum(ANNUAL_REVIEW_ATTACHMENT_KINDS);

const civilDate = z.custom<string>(isIsoCivilDate);
const details = {
  owner: enteredText(MAX_ANNUAL_REVIEW_OWNER_CHARS).refine(isFilled),
  reviewDate: civilDate,
};
const seen = { expectedRevision: revision };

/** The window's input for each change. An unknown member makes the whole input invalid. */
export const ANNUAL_REVIEW_INPUTS = {
  create: z.strictObject({
    clientId: recordId,
    templateId: recordId,
    sourceSessionId: recordId,
    ...details,
  }),
  update: z.strictObject({
    ...seen,
    ...details,
    completionNarrative: enteredText(MAX_ANNUAL_REVIEW_TEXT_CHARS),
  }),
  /** The person and the time in `outcome` are ignored, because the program sets them itself. */
  setOutcome: z.strictObject({
    ...seen,
    outcome: outcomeWith(enteredText(MAX_ANNUAL_REVIEW_TEXT_CHARS)),
  }),
  attach: z.strictObject({
    ...seen,
    kind: z.enum(['scan-session', 'review-queue-item']),
    sourceId: recordId,
  }),
  detach: z.strictObject({ ...seen, kind: attachmentKind, id: recordId }),
  /** The input for finalizing or discarding a review, and for deleting a template. */
  settle: z.strictObject(seen),
};

export const annualReviewFilter = z
  .strictObject({
    clientId: recordId.optional(),
    status: z.enum(['draft', 'finalized']).optional(),
  })
  .default({});
export type AnnualReviewFilter = z.input<typeof annualReviewFilter>;

export type AnnualReviewInput<Change extends keyof typeof ANNUAL_REVIEW_INPUTS> = Readonly<
  z.output<(typeof ANNUAL_REVIEW_INPUTS)[Change]>
>;

const finding = z.object({
  cardIndex: z.int().min(0),
  cardSha256: sha256,
  detectorId: recordId,
  detectorVersion: revision,
  category: z.string(),
  title: z.string(),
  severity: z.enum(['info', 'attention', 'urgent']),
  confidence: z.enum(['high', 'medium', 'low']),
  evidence: z.array(
    z.object({ label: z.string(), value: z.string(), year: z.exactOptional(z.int()) }),
  ),
  exact: z.boolean(),
});

const attempt = z.object({
  checkId: recordId,
  detectorId: recordId,
  detectorVersion: revision,
  availability: z.discriminatedUnion('state', [
    z.object({ state: z.literal('available') }),
    z.object({
      state: z.literal('unavailable'),
      reason: z.enum([
        'unknown-detector',
        'deprecated-detector',
        'detector-version-mismatch',
        'engine-version-mismatch',
        'scan-entry-failed',
      ]),
    }),
  ]),
  observation: z.discriminatedUnion('state', [
    z.object({ state: z.literal('findings'), findings: z.array(finding) }),
    z.object({ state: z.literal('no-finding') }),
    z.object({ state: z.literal('not-evaluable') }),
  ]),
});

/** The results of a fleet scan for the household, copied when the review was created. */
const sourceCapture = z.object({
  sessionId: recordId,
  sessionEngineVersion: z.string(),
  projectionStartYear: z.number(),
  sessionCompletedAtIso: z.string().nullable(),
  entry: z.object({
    planId: z.string(),
    planDocumentSha256: z.string(),
    planSchemaVersion: z.number(),
    screenedAtIso: z.string(),
    status: z.enum(['ok', 'failed', 'corrupted']),
    error: z.string().nullable(),
    engineVersion: z.string(),
    projectionStartYear: z.number(),
  }),
  cardManifest: z.array(z.object({ cardIndex: z.int().min(0), cardSha256: sha256 })),
  detectorAttempts: z.array(attempt),
});

export type AnnualReviewFinding = Readonly<z.output<typeof finding>>;
export type AnnualReviewAttempt = Readonly<z.output<typeof attempt>>;
export type AnnualReviewSourceCapture = Readonly<z.output<typeof sourceCapture>>;

const attachment = z.strictObject({
  kind: attachmentKind,
  id: recordId,
  /** The digest of the attached data, which has the same index in `attachmentSnapshots`. */
  sha256,
  capturedAtIso: z.string(),
});
export type AnnualReviewAttachment = Readonly<z.output<typeof attachment>>;

const templateSnapshot = annualReviewTemplateShape.extend({ templateSnapshotSha256: sha256 });
export type AnnualReviewTemplateSnapshot = Readonly<z.output<typeof templateSnapshot>>;

const reviewBody = z
  .object({
    formatVersion: z.literal(ANNUAL_REVIEW_FORMAT_VERSION),
    reviewId: recordId,
    clientId: recordId,
    status: z.enum(['draft', 'finalized']),
    /** The template as it was when the review was begun. */
    templateSnapshot,
    sourceCapture,
    owner: storedText(MAX_ANNUAL_REVIEW_OWNER_CHARS).refine(isFilled),
    reviewDate: civilDate,
    checkOutcomes: z.array(z.strictObject({ checkId: recordId, outcome })),
    completionNarrative: storedText(MAX_ANNUAL_REVIEW_TEXT_CHARS),
    attachments: z
      .array(attachment)
      .max(MAX_ANNUAL_REVIEW_ATTACHMENTS)
      .refine((all) => areDistinct(all.map(({ kind, id }) => `${kind} ${id}`))),
    attachmentSnapshots: z.array(z.unknown()),
    /** The state of the review's findings and checks when it was finalized. Null in a draft. */
    completionSummary: z.custom<JsonRecord>(isPlainRecord).nullable(),
    actor: actorOrNull,
    finalizedBy: actorOrNull,
    revision,
    createdAtIso: instant,
    updatedAtIso: instant,
    finalizedAtIso: instant.nullable(),
    /** The digest of all other members. */
    sealedSha256: sha256,
  })
  .refine(({ templateSnapshot: { checks }, checkOutcomes }) => {
    const answered = new Set(checkOutcomes.map(({ checkId }) => checkId));
    return checkOutcomes.length === checks.length && checks.every(({ id }) => answered.has(id));
  })
  .refine(({ status, completionSummary, finalizedAtIso, finalizedBy }) =>
    status === 'finalized'
      ? completionSummary !== null && finalizedAtIso !== null
      : completionSummary === null && finalizedAtIso === null && finalizedBy === null,
  );

/** A yearly review, in which an adviser goes through a list of checks for a client. */
export type AnnualReviewBody = Readonly<z.output<typeof reviewBody>>;

/** Does not check the digest: `isAnnualReviewBody` does. */
export function hasAnnualReviewShape(value: unknown): value is AnnualReviewBody {
  return reviewBody.safeParse(value).success;
}

/** A review in the form that the window and exports use. */
export type AnnualReview = Omit<AnnualReviewBody, 'formatVersion'>;

export function annualReviewRecord({
  formatVersion: _,
  ...review
}: AnnualReviewBody): AnnualReview {
  return review;
}

export interface AnnualReviewSummary
  extends Pick<
    AnnualReviewBody,
    | 'clientId'
    | 'status'
    | 'owner'
    | 'reviewDate'
    | 'revision'
    | 'createdAtIso'
    | 'updatedAtIso'
    | 'finalizedAtIso'
  > {
  readonly id: string;
  readonly templateId: string;
  readonly templateName: string;
  readonly templateRevision: number;
  /** The scan on which the review is based. */
  readonly sourceSessionId: string;
  readonly corrupted?: true;
}

export function annualReviewSummary(body: AnnualReviewBody): AnnualReviewSummary {
  const { templateSnapshot: template, sourceCapture: source } = body;
  return {
    id: body.reviewId,
    clientId: body.clientId,
    status: body.status,
    templateId: template.id,
    templateName: template.name,
    templateRevision: template.revision,
    sourceSessionId: source.sessionId,
    owner: body.owner,
    reviewDate: body.reviewDate,
    revision: body.revision,
    createdAtIso: body.createdAtIso,
    updatedAtIso: body.updatedAtIso,
    finalizedAtIso: body.finalizedAtIso,
  };
}
