import type { TaxOpportunityView } from '#engine/compare/taxStrategy/opportunityViewSchema.ts';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { same } from '#engine/foundation/plainData.ts';
import { sha256Prefixed } from '../recordDigests.ts';
import {
  deriveRolloverDispositions,
  followFromChecklist,
  parseDispositionsJson,
  type RolloverDispositionRow,
  verifyStandaloneDispositionsCompleteness,
} from './rolloverDispositions.ts';
import {
  priorPins,
  ROLLOVER_REVIEW_FORMAT_VERSION,
  type RolloverReviewBody,
  type RolloverReviewCreateInput,
  rolloverReviewBodySchema,
} from './rolloverReviewBody.ts';
import type { TaxChecklistBody } from './taxChecklistBody.ts';
import {
  parseAndVerifyTaxChecklistDocuments,
  readOpportunityView,
} from './taxChecklistDocuments.ts';
import { evaluatedUnder, readAs } from './taxRecordFields.ts';

type FreshParts = Pick<
  RolloverReviewBody,
  | 'evaluationJson'
  | 'viewJson'
  | 'tradeoffsJson'
  | 'dispositionsJson'
  | 'dispositionsSha256'
  | 'freshEngineVersion'
  | 'freshLawYearProvenance'
>;

/**
 * Compares a checklist with a new run. Returns `invalid_state` if the results are those of the
 * checklist's own run, because there is nothing to review.
 */
export function buildCreateRolloverReviewParts(
  input: RolloverReviewCreateInput,
  prior: TaxChecklistBody,
): FreshParts | 'invalid_state' | 'invalid_input' {
  const isSameRun =
    input.evaluationHash === prior.evaluationHash &&
    input.viewHash === prior.viewHash &&
    input.tradeoffsHash === prior.tradeoffsHash;
  if (isSameRun) return 'invalid_state';
  const fresh = parseAndVerifyTaxChecklistDocuments(input);
  const priorView = readOpportunityView(prior.viewJson);
  if (!fresh || !priorView) return 'invalid_input';
  const dispositions = deriveRolloverDispositions(prior.items, priorView, fresh.view);
  if (!dispositions) return 'invalid_input';
  const { evaluation, evaluationJson, viewJson, tradeoffsJson } = fresh;
  const { engineVersion, lawYearProvenance } = evaluatedUnder(evaluation);
  const dispositionsJson = canonicalJson(dispositions);
  return {
    evaluationJson,
    viewJson,
    tradeoffsJson,
    dispositionsJson,
    dispositionsSha256: sha256Prefixed(dispositionsJson),
    freshEngineVersion: engineVersion,
    freshLawYearProvenance: lawYearProvenance,
  };
}

interface NewReview {
  readonly id: string;
  readonly input: RolloverReviewCreateInput;
  readonly prior: TaxChecklistBody;
  readonly parts: FreshParts;
  readonly actor: string | null;
  readonly atIso: string;
}

/** Null if the parts do not result in a valid review. */
export function createRolloverReviewBody({ id, input, prior, parts, actor, atIso }: NewReview) {
  return readRolloverReviewBody({
    formatVersion: ROLLOVER_REVIEW_FORMAT_VERSION,
    reviewId: id,
    ...priorPins(prior),
    priorChecklistRevision: prior.revision,
    coveredMemoIds: input.coveredMemoIds,
    freshEvaluationHash: input.evaluationHash,
    freshViewHash: input.viewHash,
    freshTradeoffsHash: input.tradeoffsHash,
    freshBaselineSnapshotHash: input.baselineSnapshotHash,
    freshProposalSnapshotHash: input.proposalSnapshotHash,
    freshPlanDocumentSha256: input.planDocumentSha256,
    ...parts,
    note: '',
    acknowledgedAtIso: null,
    actor,
    revision: 1,
    createdAtIso: atIso,
    updatedAtIso: atIso,
  });
}

export function isRolloverReviewBody(value: unknown): value is RolloverReviewBody {
  return readRolloverReviewBody(value) !== null;
}

/** Returns the value as a review. Null if it is invalid or does not match its documents. */
function readRolloverReviewBody(value: unknown): RolloverReviewBody | null {
  const body = readAs(rolloverReviewBodySchema, value);
  return body && provenDispositions(body) && holdsItsRun(body) ? body : null;
}

function holdsItsRun(body: RolloverReviewBody): boolean {
  const fresh = parseAndVerifyTaxChecklistDocuments({
    evaluationJson: body.evaluationJson,
    viewJson: body.viewJson,
    tradeoffsJson: body.tradeoffsJson,
    evaluationHash: body.freshEvaluationHash,
    viewHash: body.freshViewHash,
    tradeoffsHash: body.freshTradeoffsHash,
    baselineSnapshotHash: body.freshBaselineSnapshotHash,
    proposalSnapshotHash: body.freshProposalSnapshotHash,
  });
  if (!fresh) return false;
  const { engineVersion } = fresh.evaluation.provenance;
  // If the evaluation names no engine, the review has the version of the engine that stored it.
  const isSameEngine = engineVersion === '' || engineVersion === body.freshEngineVersion;
  const { lawYearProvenance } = evaluatedUnder(fresh.evaluation);
  return isSameEngine && same(lawYearProvenance, body.freshLawYearProvenance);
}

/** Returns the rows of a review. Null if their text is invalid or does not match its digest. */
function provenDispositions({
  dispositionsJson,
  dispositionsSha256,
}: RolloverReviewBody): readonly RolloverDispositionRow[] | null {
  return sha256Prefixed(dispositionsJson) === dispositionsSha256
    ? parseDispositionsJson(dispositionsJson)
    : null;
}

/** Whether the rows of a review result from comparing its checklist with the new run. */
export function rederiveAndVerifyDispositions(
  review: RolloverReviewBody,
  prior: TaxChecklistBody,
): boolean {
  const priorView = readOpportunityView(prior.viewJson);
  return (
    priorView !== null &&
    areRowsProven(review, (rows, freshView) =>
      followFromChecklist(
        rows,
        { items: prior.items, view: priorView },
        freshView,
        review.createdAtIso,
      ),
    )
  );
}

/** Like `rederiveAndVerifyDispositions`, as far as that is possible without the checklist. */
export function verifyStandaloneSealedDispositions(review: RolloverReviewBody): boolean {
  return areRowsProven(review, verifyStandaloneDispositionsCompleteness);
}

function areRowsProven(
  review: RolloverReviewBody,
  isProof: (rows: readonly RolloverDispositionRow[], freshView: TaxOpportunityView) => boolean,
): boolean {
  const rows = provenDispositions(review);
  const freshView = readOpportunityView(review.viewJson);
  return rows !== null && freshView !== null && isProof(rows, freshView);
}

/**
 * Reads a review from a backup or an archive. Null if it is invalid or does not match its
 * documents.
 */
export function validateRolloverReviewBackupEntry(entry: unknown): RolloverReviewBody | null {
  if (!isPlainRecord(entry)) return null;
  return readRolloverReviewBody({
    ...entry,
    formatVersion: ROLLOVER_REVIEW_FORMAT_VERSION,
    reviewId: entry['id'],
  });
}
