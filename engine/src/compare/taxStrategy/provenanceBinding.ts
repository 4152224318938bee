/*
 * Ties a derived document to the evaluation it was made from: one function adds the evaluation's
 * hash to its provenance, the other recomputes and compares both.
 */
import { same } from '../../foundation/plainData.ts';
import { TaxDocumentMismatchError } from './documentErrors.ts';
import { type TaxStrategyEvaluation, taxStrategyEvaluationHash } from './evaluationSchema.ts';

/** The provenance of a document that was made from an evaluation. */
export type DerivedProvenance = TaxStrategyEvaluation['provenance'] & {
  readonly evaluationHash: string;
};

export const derivedProvenance = (evaluation: TaxStrategyEvaluation): DerivedProvenance => ({
  ...evaluation.provenance,
  evaluationHash: taxStrategyEvaluationHash(evaluation),
});

export function verifyDerivedProvenance(
  operation: string,
  { evaluationHash, ...provenance }: DerivedProvenance,
  evaluation: TaxStrategyEvaluation,
): void {
  if (evaluationHash !== taxStrategyEvaluationHash(evaluation)) {
    throw new TaxDocumentMismatchError(
      `${operation}: provenance.evaluationHash does not match taxStrategyEvaluationHash(evaluation)`,
    );
  }
  // The hash covers the evaluation, not the provenance fields copied into the document. They could
  // differ although the hash matches, so they are compared separately.
  if (!same(provenance, evaluation.provenance)) {
    throw new TaxDocumentMismatchError(
      `${operation}: provenance fields diverge from evaluation.provenance`,
    );
  }
}
