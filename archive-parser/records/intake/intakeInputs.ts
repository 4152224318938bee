import * as z from 'zod';
import { isJsonScalar, isPlainRecord } from '#engine/foundation/jsonValues.ts';
import {
  IMPORT_CONFIDENCES,
  type ImportReviewLine,
  INTAKE_DECISION_STATES,
  type IntakeDecision,
  MAX_LOCATOR_DEPTH,
  REVIEW_STATUSES,
  type SourceLocator,
} from '#engine/imports/importReview.ts';
import { isProtectedIntakeTarget } from '#engine/imports/planTargets.ts';
import { readStored } from '#engine/model/readStored.ts';
import { areDistinct } from '../recordKinds.ts';
import {
  MAX_DECISION_STRING_CHARS,
  MAX_INTAKE_ARRAYS_CHARS,
  MAX_INTAKE_CANDIDATES,
  MAX_INTAKE_NOTES,
  MAX_INTAKE_TEXT_CHARS,
  MAX_INTAKE_VALUE_NESTING,
  MAX_ISO_STAMP_CHARS,
  MAX_PLAN_DOC_CHARS,
} from '../recordLimits.ts';
import {
  INTAKE_SOURCE_TYPES,
  INTAKE_STATUSES,
  type IntakeCandidate,
  type IntakeNote,
  type IntakeSession,
  type IntakeSource,
} from './intakeSessionBody.ts';

/** The window's request to create an intake session. */
export interface IntakeCreateRequest extends IntakeSource {
  readonly clientId: string;
  readonly draftPlanJson: string;
  /** Empty if `refresh` is set: then the desktop process finds the candidates itself. */
  readonly candidates: readonly IntakeCandidate[];
  readonly notes: readonly IntakeNote[];
  readonly refresh?: {
    readonly targetPlanId: string;
    readonly review: readonly Omit<ImportReviewLine, 'decision'>[];
  };
  readonly templateId?: string;
}

export type IntakeSessionPatch = Partial<
  Pick<IntakeSession, 'status' | 'followUpNote' | 'reviewer'>
>;

// The `clean…` functions return null for an invalid value, and leave out unknown members.

export const cleanIntakeCreateRequest = (value: unknown): IntakeCreateRequest | null =>
  readAs(createRequest, value);
export const cleanIntakeSessionPatch = (value: unknown): IntakeSessionPatch | null =>
  readAs(sessionPatch, value);
export const cleanIntakeDecision = (value: unknown): IntakeDecision | null =>
  readAs(decision, value);

function readAs<Value>(schema: z.ZodType<Value>, value: unknown): Value | null {
  const read = readStored(schema, value);
  return read.ok ? read.value : null;
}

const text = z.string();
const filledText = text.min(1);
const shortText = text.max(MAX_INTAKE_TEXT_CHARS);
const confidence = z.enum(IMPORT_CONFIDENCES);
const target = filledText.refine((path) => !isProtectedIntakeTarget(path));

const sourceIndex = z.exactOptional(z.int().min(0));
const locator = locatorWithin(MAX_LOCATOR_DEPTH);

/**
 * Builds a separate schema for each level, so that locators below the lowest allowed level are
 * refused.
 */
function locatorWithin(levels: number): z.ZodType<SourceLocator> {
  const part = levels > 0 ? locatorWithin(levels - 1) : z.never();
  const column = z.exactOptional(text);
  return z.discriminatedUnion('kind', [
    z.object({ kind: z.literal('csvRow'), row: z.int().min(1), column, sourceIndex }),
    z.object({ kind: z.literal('jsonPath'), path: text, sourceIndex }),
    z.object({ kind: z.literal('form1040'), line: text, sourceIndex }),
    z.object({ kind: z.literal('derived'), from: z.array(part), note: z.exactOptional(text) }),
    z.object({ kind: z.literal('none'), note: text, sourceIndex }),
  ]);
}

const decisionText = z.exactOptional(text.max(MAX_DECISION_STRING_CHARS));
const decision = z
  .object({
    state: z.enum(INTAKE_DECISION_STATES),
    overrideValue: decisionText,
    note: decisionText,
    decidedAtIso: z.exactOptional(text.max(MAX_ISO_STAMP_CHARS)),
  })
  .refine(({ state, overrideValue }) => (state === 'overridden') === (overrideValue !== undefined));

const candidate = z.object({
  id: filledText,
  target,
  label: text,
  detail: text,
  locator,
  confidence,
  normalizedValue: z.custom<unknown>((value) => nestsWithin(MAX_INTAKE_VALUE_NESTING, value)),
  decision,
  firmDefault: z.exactOptional(z.object({ value: text })),
});

/** Whether the value is valid in JSON and has at most `levels` levels below its own. */
function nestsWithin(levels: number, value: unknown): boolean {
  if (levels < 0) return false;
  const parts = isPlainRecord(value) ? Object.values(value) : value;
  return Array.isArray(parts)
    ? parts.every((part) => nestsWithin(levels - 1, part))
    : isJsonScalar(value);
}

const note = z.object({
  label: text,
  detail: text,
  locator: z.exactOptional(locator),
  confidence: z.exactOptional(confidence),
});

/** A review line without a decision, because every review starts undecided. */
const undecidedLine = z.object({
  status: z.enum(REVIEW_STATUSES),
  source: text,
  detail: text,
  target: z.exactOptional(text.refine((path) => !isProtectedIntakeTarget(path))),
  locator: z.exactOptional(locator),
  confidence: z.exactOptional(confidence),
  decision: z.exactOptional(z.never()),
});

const createRequest = z
  .object({
    clientId: filledText,
    sourceType: z.enum(INTAKE_SOURCE_TYPES),
    sourceName: shortText,
    sourceSha256: text,
    sourceBytes: z.int().min(0),
    parserVersion: shortText,
    asOfIso: shortText,
    draftPlanJson: text.max(MAX_PLAN_DOC_CHARS),
    candidates: z.array(candidate).max(MAX_INTAKE_CANDIDATES),
    notes: z.array(note).max(MAX_INTAKE_NOTES),
    refresh: z.exactOptional(
      z.object({
        targetPlanId: shortText.min(1),
        review: z.array(undecidedLine).max(MAX_INTAKE_CANDIDATES),
      }),
    ),
    templateId: z.exactOptional(filledText),
  })
  .refine(namesItsSource)
  .refine(({ candidates }) => areDistinct(candidates.map(({ id }) => id)))
  .refine(
    ({ refresh, candidates, notes, templateId }) =>
      !refresh || (candidates.length + notes.length === 0 && templateId === undefined),
  )
  .refine(
    ({ candidates, notes, refresh }) =>
      JSON.stringify([candidates, notes, refresh?.review]).length <= MAX_INTAKE_ARRAYS_CHARS,
  );

/**
 * Whether the source has a digest, as each file must. Figures that were typed in (`guided-1040`)
 * must have none, because they come from no file.
 */
function namesItsSource({ sourceType, sourceSha256, sourceBytes }: IntakeSource): boolean {
  return sourceType === 'guided-1040'
    ? sourceSha256 === '' && sourceBytes === 0
    : /^[0-9a-f]{64}$/.test(sourceSha256);
}

const sessionPatch = z.object({
  status: z.exactOptional(z.enum(INTAKE_STATUSES)),
  followUpNote: z.exactOptional(shortText),
  reviewer: z.exactOptional(shortText.min(1)),
});
