import type { AllocatorIssue } from '#engine/actions/identity/allocatorIssue.ts';

/** Why a planned action cannot take the place of another. */
export interface ReviewIssue {
  readonly kind:
    | 'invalidInput'
    | 'targetMissing'
    | 'targetAmbiguous'
    | 'targetProvenanceUnsupported'
    | 'targetKindUnsupported'
    | 'replacementMissing'
    | 'replacementProvenanceInvalid'
    | 'dependentActionReference'
    | 'replacementKindMismatch'
    | 'replacementYearMismatch'
    | 'replacementAmountMismatch'
    | 'allocatorBlocked'
    | 'replacementIdentityCollision'
    | 'replacementPlanInvalid'
    | 'reviewEvidenceCollision';
  readonly field: string;
  readonly detail: string;
  /** The underlying issue, if no ids could be allocated for the replacement. Otherwise null. */
  readonly allocatorIssue: AllocatorIssue | null;
}

export function reviewIssue(
  kind: ReviewIssue['kind'],
  field: string,
  detail: string,
  allocatorIssue: AllocatorIssue | null = null,
): ReviewIssue {
  return { kind, field, detail, allocatorIssue };
}
