import type { RothConversionRequest } from '../../model/retirementActions.ts';
import {
  evidenceOfAction,
  isNonnegativeCentAmount,
  type OwnerIraRmdSatisfactionEvidence,
  type RetirementActionRuntimeEvidence,
} from './runtimeEvidence.ts';

export type OwnerAggregatedIraBasis =
  | { readonly status: 'unproven' }
  | { readonly status: 'zeroBasis' | 'nonzeroBasis'; readonly evidenceId: string };

/** Whether the converting person has taken the year's required IRA distributions first. */
export function resolveOwnerIraRmdSatisfaction(
  request: RothConversionRequest,
  evidence: RetirementActionRuntimeEvidence = {},
): 'satisfied' | 'unsatisfied' | 'unproven' {
  const entry = rmdEvidenceOf(request, evidence);
  if (entry === undefined) return 'unproven';
  return entry.distributedAmount >= entry.requiredAmount ? 'satisfied' : 'unsatisfied';
}

/**
 * The id of the evidence that the converting person has taken the year's required IRA
 * distributions. Null if there is no such evidence.
 */
export function resolveOwnerIraRmdSatisfactionEvidenceId(
  request: RothConversionRequest,
  evidence: RetirementActionRuntimeEvidence = {},
): string | null {
  const isSatisfied = resolveOwnerIraRmdSatisfaction(request, evidence) === 'satisfied';
  return isSatisfied ? (rmdEvidenceOf(request, evidence)?.evidenceId ?? null) : null;
}

/** Whether there is after-tax money in the traditional IRAs of the converting person. */
export function resolveOwnerAggregatedIraBasis(
  request: RothConversionRequest,
  { ownerAggregatedIraBasisEvidence }: RetirementActionRuntimeEvidence = {},
): OwnerAggregatedIraBasis {
  const entry = evidenceOfAction(request, ownerAggregatedIraBasisEvidence);
  if (entry?.personId !== request.personId || !isNonnegativeCentAmount(entry.basisAmount)) {
    return { status: 'unproven' };
  }
  const status = entry.basisAmount === 0 ? 'zeroBasis' : 'nonzeroBasis';
  return { status, evidenceId: entry.evidenceId };
}

function rmdEvidenceOf(
  request: RothConversionRequest,
  { ownerIraRmdSatisfactionEvidence }: RetirementActionRuntimeEvidence,
): OwnerIraRmdSatisfactionEvidence | undefined {
  const entry = evidenceOfAction(request, ownerIraRmdSatisfactionEvidence);
  const isUsable =
    entry?.personId === request.personId &&
    isNonnegativeCentAmount(entry.requiredAmount) &&
    isNonnegativeCentAmount(entry.distributedAmount);
  return isUsable ? entry : undefined;
}
