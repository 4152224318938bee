/*
 * Takes an untyped request through a fixed series of gates and either swaps one action of the plan
 * for its replacement or explains why not. The gates run from finding the target, through its
 * origin, kind and identity, to the form of the intent; each returns at once, because later ones
 * rely on what it established. The remaining checks are gathered into one list, and the
 * replacement is made only if that list is empty. Every result is deeply frozen before it is
 * returned.
 */
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { deepFreeze } from '#engine/foundation/plainData.ts';
import {
  preservedActions,
  replacementIssues,
  targetIdentityIssue,
} from './review/replacementChecks.ts';
import { replaceTarget } from './review/replaceTarget.ts';
import { reviewIssue } from './review/reviewIssue.ts';
import {
  blocked,
  type ManualReview,
  type ReviewRequiredEvidence,
  targetEvidence,
} from './review/reviewResult.ts';
import { findTarget, planIdIssue, type ReviewedTarget } from './review/reviewTarget.ts';

/**
 * Replaces a withdrawal or conversion with one whose details were all chosen explicitly. The old
 * one must be a yearly total, or entered by hand. Refuses charitable gifts. `input` is an object
 * with `plan`, `targetActionId` and `replacementIntent`. Leaves `plan` unchanged and never throws.
 */
export function reviewAndReplaceRetirementActionManually(input: unknown): ManualReview {
  try {
    // The clone has to come first: results carry parts of the input, and freezing them would
    // otherwise freeze the caller's own plan. Cloning also throws on values such as functions,
    // which leads to the refusal below.
    return deepFreeze(review(structuredClone(input)));
  } catch {
    const detail = 'Manual review input could not be inspected losslessly.';
    return deepFreeze(blocked(null, [reviewIssue('invalidInput', '$', detail)]));
  }
}

function review(input: unknown): ManualReview {
  const search = findTarget(input);
  // No target was established, so the result carries null in its place.
  if (!search.ok) return blocked(null, search.issues);
  const { found } = search;
  const { target, replacementIntent } = found;
  const { source } = target.provenance;
  if (source !== 'manual' && source !== 'migration') {
    return blocked(target, [
      reviewIssue(
        'targetProvenanceUnsupported',
        'target.provenance.source',
        'Only migrated aggregate or explicitly manual actions can enter manual replacement review.',
      ),
    ]);
  }
  // Gifts leave here, before the intent is examined, so the answer is the same whether or not one
  // was given.
  if (target.kind === 'qcd' || target.kind === 'legacyAggregateQcd') {
    return manualReviewRequired(found, target.kind);
  }
  const identityIssue = targetIdentityIssue(found);
  if (identityIssue !== null) return blocked(target, [identityIssue]);
  // From here on the intent is known to be a plain record, which the reading of `provenance` below
  // depends on.
  if (!isPlainRecord(replacementIntent)) {
    const detail = 'A complete explicit manual replacement intent is required.';
    return blocked(target, [reviewIssue('replacementMissing', 'replacementIntent', detail)]);
  }
  const { provenance } = replacementIntent;
  if (!isPlainRecord(provenance) || provenance['source'] !== 'manual') {
    return blocked(target, [
      reviewIssue(
        'replacementProvenanceInvalid',
        'replacementIntent.provenance.source',
        'Manual review must produce manual provenance; migration, generator, and optimizer provenance cannot be promoted.',
      ),
    ]);
  }
  const { preserved, issues } = preservedActions(found);
  // Both lists are joined before deciding, so an intent with the wrong amount, kind and year gets
  // three issues in one answer and not one per attempt.
  const allIssues = [...replacementIssues(found, replacementIntent), ...issues];
  return allIssues.length > 0 ? blocked(target, allIssues) : replaceTarget(found, preserved);
}

/**
 * The result for charitable gifts, which cannot be replaced. A gift with a named donor is scheduled
 * and removed as a whole.
 */
function manualReviewRequired(
  found: ReviewedTarget,
  unsupportedKind: ReviewRequiredEvidence['unsupportedKind'],
): ManualReview {
  const { plan, target } = found;
  const isNamed = unsupportedKind === 'qcd';
  // An unusable plan id doesn't stop this result. The evidence gets null for it, and the issue is
  // listed ahead of the unsupported kind.
  const idIssue = planIdIssue(plan);
  return {
    status: 'manualReviewRequired',
    outcome: 'unsupported',
    target,
    replacement: null,
    plan: null,
    evidence: {
      policy: isNamed
        ? 'explicitNoReplacementNamedQcdUsesCanonicalAllocatorArm'
        : 'explicitManualReviewRequiredNoCanonicalAllocatorArm',
      planId: idIssue === null ? plan.id : null,
      target: targetEvidence(found),
      targetOmittedBeforeAllocation: false,
      inferredFields: [],
      unsupportedKind,
    },
    issues: [
      ...(idIssue === null ? [] : [idIssue]),
      reviewIssue(
        'targetKindUnsupported',
        'targetActionId',
        isNamed
          ? 'A named QCD is scheduled and removed directly; it does not go through migrated-row replacement.'
          : 'A migrated aggregate QCD carries no donor, source IRA, execution date, or charity evidence, and the identity allocator has no aggregate arm, so this row stays under review and moves nothing.',
      ),
    ],
  };
}
