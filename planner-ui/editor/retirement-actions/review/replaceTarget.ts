import { canonicalAllocations } from '#engine/actions/allocations.ts';
import type { AllocationResult } from '#engine/actions/identity/allocatedRequest.ts';
import { allocateRetirementActionCandidateIdentity } from '#engine/actions/identity/allocateIdentity.ts';
import { completeAllocatorIdentityNamespace } from '#engine/actions/identity/identityNamespace.ts';
import { deriveActionStructuralId } from '#engine/foundation/structuralIds.ts';
import { type Plan, parsePlan, type RetirementActionRequest } from '#engine/model/plan.ts';
import {
  actionIdentityReferences,
  linkedActionId,
  reviewedIdentityRecords,
} from './reviewIdentity.ts';
import { type ReviewIssue, reviewIssue } from './reviewIssue.ts';
import {
  blocked,
  type ManualReview,
  type ReplacementEvidence,
  targetEvidence,
} from './reviewResult.ts';
import { planIdIssue, type ReviewedTarget } from './reviewTarget.ts';

/** Puts the replacement in the target's place, or returns the issues that prevent it. */
export function replaceTarget(
  found: ReviewedTarget,
  preserved: readonly RetirementActionRequest[],
): ManualReview {
  const { plan, target, index, replacementIntent } = found;
  const idIssue = planIdIssue(plan);
  if (idIssue !== null) return blocked(target, [idIssue]);
  const withActions = (retirementActions: RetirementActionRequest[]): Plan => ({
    ...plan,
    strategies: { ...plan.strategies, retirementActions },
  });
  const allocation = allocateRetirementActionCandidateIdentity(
    withActions([...preserved]),
    replacementIntent,
  );
  if (allocation.status === 'blocked') {
    const issues = allocation.issues.map((issue) =>
      reviewIssue('allocatorBlocked', `replacementIntent.${issue.field}`, issue.detail, issue),
    );
    return blocked(target, issues);
  }
  const { request: replacement } = allocation;
  if (linkedActionId(replacement) !== null) {
    return blocked(target, [
      reviewIssue(
        'dependentActionReference',
        'replacementIntent.purpose.referenceId',
        'A single-action replacement cannot introduce or retain a linked-action dependency; coordinated pairs must be allocated and validated together.',
      ),
    ]);
  }
  const collisions = crossRoleCollisions(target, replacement);
  if (collisions.length > 0) return blocked(target, collisions);

  const parse = parsePlan(withActions(preserved.toSpliced(index, 0, replacement)));
  if (!parse.ok) {
    return blocked(target, [
      reviewIssue('replacementPlanInvalid', 'plan', parse.issues.join('; ')),
    ]);
  }
  const evidence = replacementEvidence(found, preserved, allocation, parse.plan);
  if (idsInUse(parse.plan, target).has(evidence.evidenceId)) {
    return blocked(target, [
      reviewIssue(
        'reviewEvidenceCollision',
        'evidence.evidenceId',
        'The deterministic manual-review evidence ID collides with an existing Plan identifier.',
      ),
    ]);
  }
  return {
    status: 'replacementReady',
    outcome: 'accepted',
    target,
    replacement,
    plan: parse.plan,
    evidence,
  };
}

/**
 * Returns an issue for each id of the target that the replacement uses for something else: an
 * action's id for an allocation, or an allocation's id for the action.
 */
function crossRoleCollisions(
  target: RetirementActionRequest,
  replacement: RetirementActionRequest,
): readonly ReviewIssue[] {
  const collision = (detail: string) =>
    reviewIssue('replacementIdentityCollision', 'replacementIntent', detail);
  const { actionId } = replacement;
  return [
    ...(allocationIds(target).includes(actionId)
      ? [collision(`The replacement action ID reuses target allocation identifier "${actionId}".`)]
      : []),
    ...allocationIds(replacement)
      .filter((id) => id === target.actionId)
      .map((id) =>
        collision(`The replacement allocation ID reuses target action identifier "${id}".`),
      ),
  ];
}

function replacementEvidence(
  found: ReviewedTarget,
  preserved: readonly RetirementActionRequest[],
  {
    request: replacement,
    evidence: allocatorEvidence,
  }: Extract<AllocationResult, { status: 'allocated' }>,
  plan: Plan,
): ReplacementEvidence {
  const target = targetEvidence(found);
  const recordsOf = (action: RetirementActionRequest) => {
    const references = actionIdentityReferences(action);
    return references && reviewedIdentityRecords(plan, references);
  };
  return {
    policy: 'explicitManualIntentOmitTargetThenCanonicalAllocate',
    evidenceId: deriveActionStructuralId('retirement-action-manual-review', [
      {
        planId: plan.id,
        target,
        replacement,
        preservedActions: preserved,
        allocatorEvidence,
        identityRecords: {
          replacement: reviewedIdentityRecords(plan, allocatorEvidence),
          target: recordsOf(found.target),
          preserved: preserved.map(recordsOf),
        },
      },
    ]),
    planId: plan.id,
    target,
    targetOmittedBeforeAllocation: true,
    inferredFields: [],
    replacementActionId: replacement.actionId,
    replacementProvenance: replacement.provenance,
    preservedActionIds: preserved.map(({ actionId }) => actionId),
    allocatorEvidence,
  };
}

/**
 * The ids that the review's `evidenceId` must not repeat. Includes those of the replaced target,
 * because evidence still refers to them.
 */
function idsInUse(plan: Plan, target: RetirementActionRequest): ReadonlySet<string> {
  const namespace = completeAllocatorIdentityNamespace(plan);
  const reserved = namespace.status === 'reserved' ? namespace.reserved : [];
  return new Set([...reserved, target.actionId, ...allocationIds(target)]);
}

const allocationIds = (action: RetirementActionRequest): readonly string[] =>
  canonicalAllocations(action).map(({ allocationId }) => allocationId);
