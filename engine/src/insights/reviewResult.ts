import * as z from 'zod';
import { wholeNumber } from '../model/fieldKinds.ts';

/** A stored card, to be worked out anew on the plan that its client has now. */
export interface ReviewEvaluationWorkItem {
  readonly itemId: string;
  readonly cardSha256: string;
  readonly detectorId: string;
  readonly detectorVersion: number;
  /** The plan as JSON. */
  readonly planDocument: string;
  readonly planDocumentSha256: string;
  /** The version of the engine that made the card. */
  readonly engineVersion: string;
  readonly projectionStartYear: number;
}

export type ReviewEvaluation =
  | { readonly ok: true; readonly value: ReviewEvaluationResultDto }
  | { readonly ok: false; readonly reason: ReviewEvaluationRefusal };

export type ReviewEvaluationRefusal =
  'version_mismatch' | 'invalid_source' | 'not_supported' | 'evaluation_failed';

export type ReviewEvaluationResultDto = z.output<typeof resultSchema>;

const MAX_RESULT_JSON_CHARS = 8 * 1024;
const REVIEW_EVALUATION_CONTROL_CHARS = /\p{Cc}/u;

const dollars = z.number().min(-Number.MAX_SAFE_INTEGER).max(Number.MAX_SAFE_INTEGER);
const plainText = (mostChars: number) =>
  z
    .string()
    .max(mostChars)
    .refine((text) => !REVIEW_EVALUATION_CONTROL_CHARS.test(text));

const resultSchema = z.strictObject({
  itemId: z.string(),
  detectorId: z.string(),
  detectorVersion: wholeNumber(1),
  engineVersion: z.string(),
  projectionStartYear: wholeNumber(1),
  planDocumentSha256: z.string(),
  evaluatedAtIso: z.string().refine((text) => !Number.isNaN(Date.parse(text))),
  impactKind: z.enum(['exact', 'qualitative-only', 'no-impact']),
  impact: z.strictObject({
    endingAfterTaxEstateDelta: z.exactOptional(dollars),
    lifetimeTaxDelta: z.exactOptional(dollars),
  }),
  narrative: z.strictObject({
    qualitative: z.exactOptional(plainText(2_000)),
    scenarioLabel: z.exactOptional(plainText(160)),
  }),
});

/** False also if a text is too long or contains control characters. */
export function isReviewEvaluationResultDto(value: unknown): value is ReviewEvaluationResultDto {
  return (
    resultSchema.safeParse(value).success && JSON.stringify(value).length <= MAX_RESULT_JSON_CHARS
  );
}
