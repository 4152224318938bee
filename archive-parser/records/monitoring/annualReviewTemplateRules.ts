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

/** A detector of the engine, as the checks of templates name it. */
export interface AnnualReviewDetector {
  readonly id: string;
  readonly version: number;
  readonly category: string;
  /** No new check may ask for it. */
  readonly deprecated?: { readonly reason: string };
}

const ANNUAL_REVIEW_REQUIREMENTS = ['required', 'optional'] as const;
export type AnnualReviewRequirement = (typeof ANNUAL_REVIEW_REQUIREMENTS)[number];

/** The blanks around a text do not count. */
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
  /** Left out by whoever does not know it; one that cannot be kept counts as left out. */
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

/** What an adviser sets in a template. The rest follows from it. */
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
    /** The one that the detector had when the template was saved. */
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
  /** Of the last save. Findings of another engine do not settle its checks. */
  engineVersion: z.string().min(1).max(200),
  /** Of all detectors that there were then. */
  registrySha256: sha256,
  /** Of those that it names. */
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

/** What a firm looks at once a year with each of its clients. */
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

/** The templates of a firm. */
export function validAnnualReviewTemplateList(value: unknown): value is AnnualReviewTemplate[] {
  const { data } = templates.safeParse(value);
  return (
    data !== undefined &&
    areDistinct(data.map(({ id }) => id)) &&
    areDistinct(data.map(({ name }) => name.toLowerCase()))
  );
}
