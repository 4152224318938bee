/*
 * Turns an untrusted stored card into a typed one for the review queue, or into a failure code
 * with the card's index and digest. The checks run in a fixed order and stop at the first failure:
 * JSON and size, overall shape, id, severity, confidence, evidence, action. The shape schema lets
 * the members with their own codes through unchecked, and small schemas judge them afterwards.
 * Nothing is thrown for a bad card, so one of them cannot stop the reading of others.
 */
import * as z from 'zod';
import { isJsonScalar, isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { InsightCard, InsightCategory, InsightEvidence } from '#engine/insights/card.ts';
import {
  MAX_ACTION_CHARS,
  MAX_CARD_CHARS,
  MAX_CARD_TEXT_CHARS,
  MAX_EVIDENCE_ITEMS,
} from '../recordLimits.ts';

/** A stored insight card as the review queue shows it, or why the queue cannot show it. */
export type ReviewQueueCard = ReadableCard | UnreadableCard;

interface ReadableCard
  extends Pick<
    InsightCard,
    'category' | 'title' | 'rationale' | 'severity' | 'confidence' | 'evidence' | 'exact'
  > {
  readonly state: 'valid';
  readonly detectorId: string;
  /** Null where the scan did not record it. */
  readonly detectorVersion: number | null;
  /**
   * Ascending and without duplicates. Empty if no evidence names a year.
   */
  readonly affectedYears: readonly number[];
  readonly actionKind: InsightCard['action']['kind'];
}

interface UnreadableCard {
  readonly state: 'invalid';
  readonly code: ReviewQueueCardFailure;
  readonly cardIndex: number;
  readonly cardSha256: string;
}

type ReviewQueueCardFailure =
  | 'unsupported-engine-card'
  | 'card-too-large'
  | 'invalid-detector-id'
  | 'invalid-severity'
  | 'invalid-confidence'
  | 'invalid-evidence'
  | 'invalid-action';

/**
 * A card with its index in the household's scan entry, and the detector version stored beside it.
 */
export interface StoredCard {
  readonly card: unknown;
  readonly cardIndex: number;
  readonly cardSha256: string;
  readonly detectorVersion: number | null;
}

const text = z.string().max(MAX_CARD_TEXT_CHARS);
const version = z.int().min(1);
/** Accepts any value here. The member is checked later, because it has an error code of its own. */
const judgedLater = z.unknown().optional();

const CATEGORIES = [
  'tax-brackets',
  'accounts-contributions',
  'withdrawals-charitable',
  'sequence-risk',
  'social-security',
  'longevity-insurance-geography',
] as const satisfies readonly InsightCategory[];

/**
 * Strict, so a member that is not listed here makes the whole card unsupported. A new member of
 * the engine's card must be added here before cards that have it can be read.
 */
const cardShape = z.strictObject({
  id: judgedLater,
  category: z.enum(CATEGORIES),
  title: text,
  rationale: text,
  impact: z.strictObject({
    endingAfterTaxEstateDelta: z.number().optional(),
    lifetimeTaxDelta: z.number().optional(),
    /** The engine does not write this member, but stored cards may have it. */
    successRateDeltaPct: z.number().optional(),
    qualitative: text.optional(),
  }),
  exact: z.boolean(),
  confidence: judgedLater,
  severity: judgedLater,
  evidence: judgedLater,
  learnSlug: text.optional(),
  plannerRoute: text.optional(),
  action: judgedLater,
  detectorVersion: version.optional(),
});

/**
 * Each hyphen needs a letter or digit on both sides: 'irmaa-tier-edge' passes, 'qcd--x' and
 * 'Irmaa' do not.
 */
const detectorId = z.string().regex(/^[a-z0-9]+(-[a-z0-9]+)*$/);
const severity = z.enum(['info', 'attention', 'urgent']);
const confidence = z.enum(['high', 'medium', 'low']);
/**
 * Unlike the card, a fact may have unknown members. They are dropped from the parsed result, which
 * is what the queue receives.
 */
const evidence = z
  .array(z.object({ label: text, value: text, year: z.exactOptional(z.int()) }))
  .min(1)
  .max(MAX_EVIDENCE_ITEMS);

/**
 * Looks only at the outer object. What is inside a patch is checked by isJsonOfSomeDepth, which
 * must therefore run as well.
 */
const record = z.custom<JsonRecord>(isPlainRecord);
const planChange = {
  patch: record,
  retirementActionReadiness: z.unknown().optional(),
  candidateMetadata: z.unknown().optional(),
};
const action = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('advisory') }),
  z.strictObject({ kind: z.literal('preview-scenario'), scenarioName: text, ...planChange }),
  z.strictObject({ kind: z.literal('apply-toggle'), ...planChange }),
]);

export function parseReviewQueueCard(stored: StoredCard): ReviewQueueCard {
  const { cardIndex, cardSha256 } = stored;
  const invalid = (code: ReviewQueueCardFailure): UnreadableCard => ({
    state: 'invalid',
    code,
    cardIndex,
    cardSha256,
  });

  const json = jsonOf(stored.card);
  if (json === undefined) return invalid('unsupported-engine-card');
  // The size is checked before the shape, so an oversized card with an unknown member is reported
  // as too large.
  if (json.length > MAX_CARD_CHARS) return invalid('card-too-large');
  const shape = cardShape.safeParse(stored.card);
  if (!shape.success) return invalid('unsupported-engine-card');
  const card = shape.data;
  const id = detectorId.safeParse(card.id);
  if (!id.success) return invalid('invalid-detector-id');
  const severe = severity.safeParse(card.severity);
  if (!severe.success) return invalid('invalid-severity');
  const sure = confidence.safeParse(card.confidence);
  if (!sure.success) return invalid('invalid-confidence');
  const facts = evidence.safeParse(card.evidence);
  if (!facts.success) return invalid('invalid-evidence');
  const actionKind = readActionKind(card.action);
  if (actionKind === null) return invalid('invalid-action');
  // The version in the card wins over the one stored beside it: 7 in the card and 4 beside it give
  // 7, and a card without one gives 4.
  return {
    state: 'valid',
    detectorId: id.data,
    detectorVersion: card.detectorVersion ?? stored.detectorVersion,
    category: card.category,
    title: card.title,
    rationale: card.rationale,
    severity: severe.data,
    confidence: sure.data,
    evidence: facts.data,
    affectedYears: yearsOf(facts.data),
    exact: card.exact,
    actionKind,
  };
}

/** Undefined if the value cannot be written as JSON. */
function jsonOf(value: unknown): string | undefined {
  // JSON.stringify throws on a cycle or a bigint, but returns undefined for undefined or a
  // function. Both end as undefined here.
  try {
    return JSON.stringify(value);
  } catch {
    return undefined;
  }
}

function readActionKind(value: unknown): InsightCard['action']['kind'] | null {
  // The depth check must come first. It refuses a missing action, for which JSON.stringify would
  // return undefined and `.length` would throw.
  if (!isJsonOfSomeDepth(value) || JSON.stringify(value).length > MAX_ACTION_CHARS) return null;
  return action.safeParse(value).data?.kind ?? null;
}

const MOST_LEVELS = 30;

/**
 * Whether the value is valid in JSON and not nested so deeply that recursive functions could run
 * out of stack.
 */
function isJsonOfSomeDepth(value: unknown, level = 0): boolean {
  if (value === null) return true;
  // Tested before going deeper, so the recursion ends at level 31 at the latest.
  if (level > MOST_LEVELS) return false;
  // The wrapper is needed because `every` passes the index as second argument, which would
  // otherwise be taken for the level.
  const isInnerSound = (inner: unknown) => isJsonOfSomeDepth(inner, level + 1);
  if (Array.isArray(value)) return value.every(isInnerSound);
  return isPlainRecord(value) ? Object.values(value).every(isInnerSound) : isJsonScalar(value);
}

function yearsOf(facts: readonly InsightEvidence[]): number[] {
  const years = facts.flatMap(({ year }) => year ?? []);
  // 2031, 2029, 2031 become 2029, 2031. Without a comparator, sort would compare the numbers as
  // text.
  return [...new Set(years)].sort((one, other) => one - other);
}
