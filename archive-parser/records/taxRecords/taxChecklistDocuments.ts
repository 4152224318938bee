import {
  MalformedTaxDocumentError,
  TaxDocumentMismatchError,
} from '#engine/compare/taxStrategy/documentErrors.ts';
import {
  canonicalTaxStrategyEvaluationJson,
  parseTaxStrategyEvaluation,
  type TaxStrategyEvaluation,
} from '#engine/compare/taxStrategy/evaluationSchema.ts';
import { verifyTaxOpportunityViewBinding } from '#engine/compare/taxStrategy/opportunityBinding.ts';
import {
  canonicalTaxOpportunityViewJson,
  parseTaxOpportunityView,
  type TaxOpportunityView,
} from '#engine/compare/taxStrategy/opportunityViewSchema.ts';
import { isTaxObjectivePolicyId } from '#engine/compare/taxStrategy/storedFormat.ts';
import { verifyTaxStrategyTradeoffsBinding } from '#engine/compare/taxStrategy/tradeoffsBinding.ts';
import {
  canonicalTaxStrategyTradeoffsJson,
  parseTaxStrategyTradeoffs,
  type TaxStrategyTradeoffs,
} from '#engine/compare/taxStrategy/tradeoffsSchema.ts';
import { type ObjectivePolicyId, objectivePolicies } from '#engine/decisions/objectivePolicies.ts';
import { textFingerprint } from '#engine/scenarios/planSnapshotHash.ts';
import { parseJson } from '../recordKinds.ts';

interface TaxDocumentTexts {
  readonly evaluationJson: string;
  readonly viewJson: string;
  readonly tradeoffsJson: string;
}

/** The three documents of a run, with the hashes that they have to match. */
export interface PinnedTaxDocuments extends TaxDocumentTexts {
  readonly evaluationHash: string;
  readonly viewHash: string;
  readonly tradeoffsHash: string;
  /** If it is left out, the evaluation may have any policy. */
  readonly objectivePolicyId?: ObjectivePolicyId;
  readonly baselineSnapshotHash: string;
  readonly proposalSnapshotHash: string;
}

/** The parsed documents, with their texts in the canonical form in which they are stored. */
export interface VerifiedTaxDocuments extends TaxDocumentTexts {
  readonly evaluation: TaxStrategyEvaluation;
  readonly view: TaxOpportunityView;
  readonly tradeoffs: TaxStrategyTradeoffs;
}

/**
 * Parses the documents of a run. Null if they are malformed, do not match `pinned` or do not belong
 * together.
 */
export function parseAndVerifyTaxChecklistDocuments(
  pinned: PinnedTaxDocuments,
): VerifiedTaxDocuments | null {
  return soundOrNull(() => {
    const evaluation = parseTaxStrategyEvaluation(parseJson(pinned.evaluationJson));
    const view = parseTaxOpportunityView(parseJson(pinned.viewJson));
    const tradeoffs = parseTaxStrategyTradeoffs(parseJson(pinned.tradeoffsJson));
    const texts = {
      evaluationJson: canonicalTaxStrategyEvaluationJson(evaluation),
      viewJson: canonicalTaxOpportunityViewJson(view),
      tradeoffsJson: canonicalTaxStrategyTradeoffsJson(tradeoffs),
    };
    const { objective, provenance } = evaluation;
    const { objectivePolicyId: policyId = objective.policyId } = pinned;
    const isAsSaid =
      textFingerprint(texts.evaluationJson) === pinned.evaluationHash &&
      textFingerprint(texts.viewJson) === pinned.viewHash &&
      textFingerprint(texts.tradeoffsJson) === pinned.tradeoffsHash &&
      objective.policyId === policyId &&
      isTaxObjectivePolicyId(policyId) &&
      objective.label === objectivePolicies[policyId].label &&
      provenance.baselineSnapshotHash === pinned.baselineSnapshotHash &&
      provenance.proposalSnapshotHash === pinned.proposalSnapshotHash;
    if (!isAsSaid) return null;
    verifyTaxOpportunityViewBinding(view, evaluation);
    verifyTaxStrategyTradeoffsBinding(tradeoffs, evaluation);
    return { evaluation, view, tradeoffs, ...texts };
  });
}

export function readOpportunityView(json: string): TaxOpportunityView | null {
  return soundOrNull(() => parseTaxOpportunityView(parseJson(json)));
}

/**
 * Returns null if `read` throws because a document is malformed or does not match another one.
 * Other errors are thrown on.
 */
export function soundOrNull<Value>(read: () => Value): Value | null {
  try {
    return read();
  } catch (error) {
    const isUnsound =
      error instanceof MalformedTaxDocumentError || error instanceof TaxDocumentMismatchError;
    if (isUnsound) return null;
    throw error;
  }
}
