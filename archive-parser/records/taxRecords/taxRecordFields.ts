import * as z from 'zod';
import type { TaxStrategyEvaluation } from '#engine/compare/taxStrategy/evaluationSchema.ts';
import { TAX_STRATEGY_OBJECTIVE_POLICY_IDS } from '#engine/compare/taxStrategy/storedFormat.ts';
import { readStored } from '#engine/model/readStored.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import type { LawYearProvenance } from '../plans/baselineRules.ts';
import {
  cleanText,
  isCleanText,
  isInstant,
  isRecordId,
  isRevision,
  isScenarioSnapshotHash,
  isSha256Digest,
  RECORD_PROVENANCES,
} from '../recordKinds.ts';
import { MAX_ACTOR_CHARS, MAX_ID_CHARS } from '../recordLimits.ts';

// Schemas for the values in tax and monitoring records.

export const recordId = z.custom<string>(isRecordId);
export const revision = z.custom<number>(isRevision);
export const instant = z.custom<string>(isInstant);
export const sha256 = z.custom<string>(isSha256Digest);
export const fingerprint = z.custom<string>(isScenarioSnapshotHash);
export const actorOrNull = z.string().max(MAX_ACTOR_CHARS).nullable();
export const actionId = z.string().min(1).max(MAX_ID_CHARS);
export const engineVersion = z.string().min(1).max(100);
export const objectivePolicyId = z.enum(TAX_STRATEGY_OBJECTIVE_POLICY_IDS);
export const jsonText = (maxChars: number) => z.string().min(1).max(maxChars);

/** A text that somebody enters. Spaces around it are removed. */
export const enteredText = (maxChars: number) =>
  z.string().transform((text, { addIssue }) => {
    const clean = cleanText(text, maxChars);
    if (clean !== null) return clean;
    addIssue('no such text can be kept');
    return z.NEVER;
  });

/** A stored text, which has no spaces around it. */
export const storedText = (maxChars: number) =>
  z.custom<string>((value) => isCleanText(value, maxChars));

export const recordProvenance = z.enum(RECORD_PROVENANCES);

export const lawYearProvenance = z.object({
  startYear: z.int(),
  dataAsOf: z.string(),
  basis: z.string(),
  standInYears: z.array(z.int()).readonly(),
});

/**
 * Returns the engine version and the law data that an evaluation is based on. If the evaluation
 * names no engine version, the program's own is assumed.
 */
export function evaluatedUnder({ provenance }: TaxStrategyEvaluation) {
  const { dataAsOf, basis, standInYears } = provenance.parameterBasis;
  return {
    engineVersion: provenance.engineVersion || ENGINE_VERSION,
    lawYearProvenance: { startYear: provenance.startYear, dataAsOf, basis, standInYears },
  };
}

/**
 * The baseline, plan and documents from which a checklist was adopted. Its memos contain the same
 * members.
 */
export const adoptedFrom = {
  baselineId: recordId,
  engineVersion,
  /** The digest of the proposal's text as it was stored. */
  planDocumentSha256: sha256,
  baselineSnapshotHash: fingerprint,
  proposalSnapshotHash: fingerprint,
  evaluationHash: fingerprint,
  viewHash: fingerprint,
  tradeoffsHash: fingerprint,
  objectivePolicyId,
  objectiveLabel: storedText(200).refine((label) => label !== ''),
  lawYearProvenance,
};

/** The placeholder for the law data of an unreadable record. */
export const UNKNOWN_LAW_YEAR: LawYearProvenance = {
  startYear: 0,
  dataAsOf: '',
  basis: '',
  standInYears: [],
};

/** The placeholder for the members of `adoptedFrom` in an unreadable record. */
export const UNKNOWN_ADOPTION = {
  baselineId: '',
  engineVersion: '',
  planDocumentSha256: '',
  baselineSnapshotHash: '',
  proposalSnapshotHash: '',
  evaluationHash: '',
  viewHash: '',
  tradeoffsHash: '',
  objectivePolicyId: 'max-after-tax-estate',
  objectiveLabel: '',
  lawYearProvenance: UNKNOWN_LAW_YEAR,
} as const;

/** Returns the value as the schema reads it. Null if it is invalid. */
export function readAs<Schema extends z.ZodType>(
  schema: Schema,
  value: unknown,
): z.output<Schema> | null {
  const read = readStored(schema, value);
  return read.ok ? read.value : null;
}
