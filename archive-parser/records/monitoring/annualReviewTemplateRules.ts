import * as z from 'zod';
import { areDistinct, cleanText } from '../recordKinds.ts';
import {
  MAX_ANNUAL_REVIEW_CHECKS,
  MAX_ANNUAL_REVIEW_INSTRUCTIONS_CHARS,
  MAX_ANNUAL_REVIEW_LABEL_CHARS,
  MAX_ANNUAL_REVIEW_TEMPLATES,
} from '../recordLimits.ts';
import {
  actorOrNull,
  instant,
  recordId,
  revision,
  sha256,
  storedText,
} from '../taxRecords/taxRecordFields.ts';

/** A detector of the engine, to which the checks of templates refer. */
export interface AnnualReviewDetector {
  readonly id: string;
  readonly version: number;
  readonly category: string;
  /** If set, a template that uses the detector can no longer be saved. */
  readonly deprecated?: { readonly reason: string };
}

const ANNUAL_REVIEW_REQUIREMENTS = ['required', 'optional'] as const;
export type AnnualReviewRequirement = (typeof ANNUAL_REVIEW_REQUIREMENTS)[number];

/** A text that somebody enters. Spaces around it are removed. */
const entered = (maxChars: number) =>
  z
    .string()
    .trim()
    .refine((text) => cleanText(text, maxChars) !== null);
const isFilled = (text: string) => text !== '';
const enteredLabel = entered(MAX_ANNUAL_REVIEW_LABEL_CHARS).refine(isFilled);
const enteredInstructions = entered(MAX_ANNUAL_REVIEW_INSTRUCTIONS_CHARS);
const requirement = z.enum(ANNUAL_REVIEW_REQUIREMENTS);

const enteredCheck = {
  /**
   * If left out or invalid, the check gets the id of the saved check at the same position, if that
   * is of the same kind and no other check uses the id. Otherwise it gets a new id.
   */
  id: recordId.optional().catch(undefined),
  label: enteredLabel,
  instructions: enteredInstructions,
  requirement,
};

export const annualReviewTemplateInput = z.strictObject({
  name: enteredLabel,
  description: enteredInstructions,
  checks: z
    .array(
      z.discriminatedUnion('kind', [
        z.object({ kind: z.literal('manual'), ...enteredCheck }),
        z.object({ kind: z.literal('detector'), ...enteredCheck, detectorId: recordId }),
      ]),
    )
    .min(1)
    .max(MAX_ANNUAL_REVIEW_CHECKS),
});

/** The parts of a template that the window sends. The desktop process adds all others. */
export type AnnualReviewTemplateInput = z.input<typeof annualReviewTemplateInput>;

const label = storedText(MAX_ANNUAL_REVIEW_LABEL_CHARS).refine(isFilled);
const instructions = storedText(MAX_ANNUAL_REVIEW_INSTRUCTIONS_CHARS);
const anyCheck = { label, instructions, requirement };

const check = z.discriminatedUnion('kind', [
  z.strictObject({ id: recordId, kind: z.literal('manual'), ...anyCheck }),
  z.object({
    id: recordId,
    kind: z.literal('detector'),
    ...anyCheck,
    detectorId: recordId,
    /** The detector's version when the template was saved. */
    detectorVersion: revision,
    category: z.string().min(1).max(200),
    deprecated: z.exactOptional(z.object({ reason: z.string() })),
  }),
]);

export const annualReviewTemplateShape = z.object({
  id: recordId,
  revision,
  name: label,
  description: instructions,
  /**
   * The engine's version when the template was last saved. A scan by another version cannot answer
   * the checks that have a detector.
   */
  engineVersion: z.string().min(1).max(200),
  /** The digest of all detectors that the engine had when the template was last saved. */
  registrySha256: sha256,
  /** The digest of the detectors that the template uses. */
  detectorSetSha256: sha256,
  checks: z.array(check).min(1).max(MAX_ANNUAL_REVIEW_CHECKS).refine(areSoundChecks),
  createdBy: actorOrNull,
  updatedBy: actorOrNull,
  createdAtIso: instant,
  updatedAtIso: instant,
});

export const ANNUAL_REVIEW_TEMPLATE_PERSIST_KEYS = Object.keys(annualReviewTemplateShape.shape);

export type AnnualReviewCheck = Readonly<z.output<typeof check>>;
export type AnnualReviewDetectorCheck = Extract<AnnualReviewCheck, { readonly kind: 'detector' }>;

/** A firm's list of checks for the yearly reviews of its clients. */
export interface AnnualReviewTemplate
  extends Readonly<Omit<z.output<typeof annualReviewTemplateShape>, 'checks'>> {
  readonly checks: readonly AnnualReviewCheck[];
}

function areSoundChecks(checks: readonly AnnualReviewCheck[]): boolean {
  const detectors = checks.filter(isDetectorCheck);
  return (
    detectors.length > 0 &&
    checks.some((one) => one.requirement === 'required') &&
    areDistinct(checks.map(({ id }) => id)) &&
    areDistinct(detectors.map(({ detectorId }) => detectorId))
  );
}

export function isDetectorCheck(one: AnnualReviewCheck): one is AnnualReviewDetectorCheck {
  return one.kind === 'detector';
}

const templates = z.array(annualReviewTemplateShape).max(MAX_ANNUAL_REVIEW_TEMPLATES);

/**
 * Whether these are valid templates, no two of which have the same id, or the same name apart from
 * capitals.
 */
export function validAnnualReviewTemplateList(value: unknown): value is AnnualReviewTemplate[] {
  const { data } = templates.safeParse(value);
  return (
    data !== undefined &&
    areDistinct(data.map(({ id }) => id)) &&
    areDistinct(data.map(({ name }) => name.toLowerCase()))
  );
}
