import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import type { ExactCentAmount } from './annualLiability.ts';

/** A year's liability, with the run of the year that determined it. */
export interface LiabilityRun {
  readonly liability: ExactCentAmount;
  readonly identity: LiabilityRunIdentity;
}

/**
 * What a year would owe without some of its planned actions, or why that could not be calculated.
 */
export type CounterfactualLiability =
  | (LiabilityRun & { readonly status: 'counterfactualAnnualLiabilityRead' })
  | {
      readonly status: 'counterfactualAnnualLiabilityRefused';
      readonly reason: 'requestInvalid' | 'annualPassThrew';
      readonly detail: string;
    };

/** Identifies a run of a year by what it was computed from, including which actions it left out. */
export interface LiabilityRunIdentity extends LiabilityRunRequest {
  readonly taxInputSnapshotId: string;
  readonly annualTaxLiabilityEvidenceId: string;
  readonly identityDerivation: 'canonicalJsonSha256';
}

export interface LiabilityRunRequest {
  readonly planId: string;
  readonly taxUnitId: string;
  readonly taxYear: number;
  readonly liabilityRun: LiabilityRunBinding;
  readonly orderedTaxInputs: readonly DeclaredTaxInput[];
}

/** Only a run that includes the linked actions has an id for what they moved. */
type LiabilityRunBinding =
  | {
      readonly liabilityRunKind: 'baselineT0';
      readonly candidateFundingVectorEvidenceId: null;
    }
  | {
      readonly liabilityRunKind: 'candidateT1';
      readonly candidateFundingVectorEvidenceId: string;
    };

export interface DeclaredTaxInput {
  readonly inputId: string;
  readonly value: { readonly representation: 'declaredTerm'; readonly term: string };
}

export function mintAnnualLiabilityRunIdentity({
  planId,
  taxUnitId,
  taxYear,
  liabilityRun,
  orderedTaxInputs: taxInputs,
}: LiabilityRunRequest): LiabilityRunIdentity {
  const orderedTaxInputs = taxInputs.toSorted((a, b) => compareCodeUnits(a.inputId, b.inputId));
  const run = [planId, taxUnitId, taxYear];
  const { liabilityRunKind, candidateFundingVectorEvidenceId } = liabilityRun;
  const taxInputSnapshotId = deriveActionStructuralId('annual-tax-input-snapshot', [
    ...run,
    orderedTaxInputs,
  ]);
  return {
    planId,
    taxUnitId,
    taxYear,
    liabilityRun,
    orderedTaxInputs,
    taxInputSnapshotId,
    annualTaxLiabilityEvidenceId: deriveActionStructuralId('annual-tax-liability-run', [
      ...run,
      liabilityRunKind,
      candidateFundingVectorEvidenceId,
      taxInputSnapshotId,
    ]),
    identityDerivation: 'canonicalJsonSha256',
  };
}

/**
 * States which actions a run left out, even if there are none. A run without this statement could
 * have left out any.
 */
export function omissionTaxInput(actionIds: readonly string[]): DeclaredTaxInput {
  const term = JSON.stringify(actionIds.toSorted(compareCodeUnits));
  return {
    inputId: 'omittedRetirementActionIds',
    value: { representation: 'declaredTerm', term },
  };
}
