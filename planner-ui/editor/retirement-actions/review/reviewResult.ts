import type { AllocationEvidence } from '#engine/actions/identity/allocatedRequest.ts';
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type { Plan, RetirementActionRequest } from '#engine/model/plan.ts';
import type { ReviewIssue } from './reviewIssue.ts';
import type { ReviewedTarget } from './reviewTarget.ts';

export type ManualReview =
  | {
      readonly status: 'blocked';
      readonly outcome: 'unsupported' | 'refused';
      /** The action to replace. Null unless the input leads to exactly one valid action. */
      readonly target: RetirementActionRequest | null;
      readonly replacement: null;
      readonly plan: null;
      readonly evidence: null;
      readonly issues: readonly ReviewIssue[];
    }
  | {
      readonly status: 'manualReviewRequired';
      readonly outcome: 'unsupported';
      readonly target: RetirementActionRequest;
      readonly replacement: null;
      readonly plan: null;
      readonly evidence: ReviewRequiredEvidence;
      readonly issues: readonly ReviewIssue[];
    }
  | {
      readonly status: 'replacementReady';
      readonly outcome: 'accepted';
      readonly target: RetirementActionRequest;
      readonly replacement: RetirementActionRequest;
      /** The plan with the replacement in the target's place. */
      readonly plan: Plan;
      readonly evidence: ReplacementEvidence;
    };

export interface ReviewRequiredEvidence {
  readonly policy:
    | 'explicitManualReviewRequiredNoCanonicalAllocatorArm'
    | 'explicitNoReplacementNamedQcdUsesCanonicalAllocatorArm';
  readonly planId: string | null;
  readonly target: TargetEvidence;
  readonly targetOmittedBeforeAllocation: false;
  readonly inferredFields: readonly [];
  readonly unsupportedKind: 'qcd' | 'legacyAggregateQcd';
}

export interface ReplacementEvidence {
  readonly policy: 'explicitManualIntentOmitTargetThenCanonicalAllocate';
  readonly evidenceId: string;
  readonly planId: string;
  readonly target: TargetEvidence;
  readonly targetOmittedBeforeAllocation: true;
  readonly inferredFields: readonly [];
  readonly replacementActionId: string;
  readonly replacementProvenance: RetirementActionRequest['provenance'];
  readonly preservedActionIds: readonly string[];
  readonly allocatorEvidence: AllocationEvidence;
}

type TargetEvidence = ReturnType<typeof targetEvidence>;

export function targetEvidence({ target, index }: ReviewedTarget) {
  const { actionId, kind, provenance, year, requestedAmount } = target;
  return {
    actionId,
    kind,
    provenanceSource: provenance.source,
    provenance,
    year,
    requestedAmount,
    originalPlanIndex: index,
    request: target,
  };
}

const UNSUPPORTED_KINDS: ReadonlySet<ReviewIssue['kind']> = new Set([
  'targetProvenanceUnsupported',
  'reviewEvidenceCollision',
]);

export function blocked(
  target: RetirementActionRequest | null,
  issues: readonly ReviewIssue[],
): ManualReview {
  const isUnsupported = issues.some(
    ({ kind, allocatorIssue }) =>
      UNSUPPORTED_KINDS.has(kind) || allocatorIssue?.reason?.outcome === 'unsupported',
  );
  return {
    status: 'blocked',
    outcome: isUnsupported ? 'unsupported' : 'refused',
    target,
    replacement: null,
    plan: null,
    evidence: null,
    // Sorted, so that the same issues always have the same order.
    issues: issues.toSorted((a, b) => compareCodeUnits(textOf(a), textOf(b))),
  };
}

const textOf = ({ kind, field, detail, allocatorIssue }: ReviewIssue): string =>
  JSON.stringify([kind, field, detail, allocatorIssue]);
