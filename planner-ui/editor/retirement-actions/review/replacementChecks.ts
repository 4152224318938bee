import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import {
  persistedRetirementActionRequestSchema,
  type RetirementActionRequest,
} from '#engine/model/plan.ts';
import {
  actionIdentityReferences,
  linkedActionId,
  reviewedIdentityRecords,
} from './reviewIdentity.ts';
import { type ReviewIssue, reviewIssue } from './reviewIssue.ts';
import { fieldOfAction, type ReviewedTarget } from './reviewTarget.ts';

/** Checks the person and the accounts that the target names. Null if there is nothing wrong. */
export function targetIdentityIssue({ plan, target }: ReviewedTarget): ReviewIssue | null {
  const references = actionIdentityReferences(target);
  if (references === null) return null;
  const records = reviewedIdentityRecords(plan, references);
  if (records === null) {
    const detail = 'The target action identity references must resolve uniquely in the Plan.';
    return reviewIssue('invalidInput', 'target', detail);
  }
  const { personId } = references;
  const isForeign = ({ ownerPersonId }: { readonly ownerPersonId: string | null }) =>
    ownerPersonId !== null && ownerPersonId !== personId;
  const source = records.sourceAccounts.find(isForeign);
  if (source !== undefined) {
    return reviewIssue(
      'invalidInput',
      'target.allocations',
      `Target source account "${source.id}" is owned by a different person.`,
    );
  }
  const destination = records.destinationRothAccount;
  const field = 'target.destinationRothAccountId';
  if (destination !== null && destination.type !== 'roth') {
    const detail = 'The target conversion destination must resolve to a Roth account.';
    return reviewIssue('invalidInput', field, detail);
  }
  return destination !== null && isForeign(destination)
    ? reviewIssue(
        'invalidInput',
        field,
        `Target destination account "${destination.id}" is owned by a different person.`,
      )
    : null;
}

/** Checks that the replacement fits the target's kind, and has its year and amount. */
export function replacementIssues(
  { target }: ReviewedTarget,
  { kind, year, requestedAmount }: JsonRecord,
): readonly ReviewIssue[] {
  const issues: ReviewIssue[] = [];
  const expectedKind = expectedReplacementKind(target);
  if (kind !== expectedKind) {
    issues.push(
      reviewIssue(
        'replacementKindMismatch',
        'replacementIntent.kind',
        `The replacement must preserve the target action family as ${expectedKind}.`,
      ),
    );
  }
  if (year !== target.year) {
    issues.push(
      reviewIssue(
        'replacementYearMismatch',
        'replacementIntent.year',
        'Manual review must preserve the target action year explicitly.',
      ),
    );
  }
  if (requestedAmount !== target.requestedAmount) {
    issues.push(
      reviewIssue(
        'replacementAmountMismatch',
        'replacementIntent.requestedAmount',
        'Manual review must preserve the target exact-cent requested amount explicitly.',
      ),
    );
  }
  return issues;
}

function expectedReplacementKind({ kind }: RetirementActionRequest): string {
  return kind === 'ordinaryWithdrawal' || kind === 'legacyAggregateWithdrawal'
    ? 'ordinaryWithdrawal'
    : 'rothConversion';
}

/**
 * The plan's other valid actions, and the issues that prevent the replacement: an invalid action,
 * or one linked to the target, which cannot be replaced alone.
 */
export function preservedActions({ plan, target, index }: ReviewedTarget): {
  readonly preserved: readonly RetirementActionRequest[];
  readonly issues: readonly ReviewIssue[];
} {
  const issues: ReviewIssue[] = [];
  const isLinked = linkedActionId(target) !== null;
  if (isLinked) {
    issues.push(
      reviewIssue(
        'dependentActionReference',
        fieldOfAction(index),
        'The target references another action; replacing one side would erase or mismatch the linked action group.',
      ),
    );
  }
  const preserved: RetirementActionRequest[] = [];
  for (const [place, stored] of plan.strategies.retirementActions.entries()) {
    if (place === index) continue;
    const { data: action } = persistedRetirementActionRequestSchema.safeParse(stored);
    if (action === undefined) {
      const detail = 'A non-target action does not satisfy the retirement-action contract.';
      issues.push(reviewIssue('invalidInput', fieldOfAction(place), detail));
      continue;
    }
    preserved.push(action);
    if (!isLinked && linkedActionId(action) === target.actionId) {
      issues.push(
        reviewIssue(
          'dependentActionReference',
          fieldOfAction(place),
          'Another action references the target; replacing one side would leave a dangling or mismatched action group.',
        ),
      );
    }
  }
  return { preserved, issues };
}
