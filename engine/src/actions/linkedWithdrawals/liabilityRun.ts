import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import type { ExactCentAmount } from './annualLiability.ts';

/** A year's liability, and the run of the year that came to it. */
export interface LiabilityRun {
  readonly liability: ExactCentAmount;
  readonly identity: LiabilityRunIdentity;
}

/** What a year would owe without some of its planned actions, or why that is not told. */
export type CounterfactualLiability =
  | (LiabilityRun & { readonly status: 'counterfactualAnnualLiabilityRead' })
  | {
      readonly status: 'counterfactualAnnualLiabilityRefused';
      readonly reason: 'requestInvalid' | 'annualPassThrew';
      readonly detail: string;
    };

/**
 * Names a run by what it was computed from, so that two liabilities are only ever subtracted where one
 * run left out just the actions whose tax is asked for.
 */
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

/** Only a run with the linked actions in it tells what they moved. */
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

/** Says which actions a run left out. None is stated too: a run that is silent could have left out any. */
export function omissionTaxInput(actionIds: readonly string[]): DeclaredTaxInput {
  const term = JSON.stringify(actionIds.toSorted(compareCodeUnits));
  return {
    inputId: 'omittedRetirementActionIds',
    value: { representation: 'declaredTerm', term },
  };
}
