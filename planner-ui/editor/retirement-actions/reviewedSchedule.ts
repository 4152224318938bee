import type { Plan, RetirementActionRequest } from '#engine/model/plan.ts';
import { retirementActionManualExecutionIssue } from './executionPreview.ts';
import { buildRetirementActionManualIntent, type ManualEditorDraft } from './manualIntent.ts';
import { reviewAndReplaceRetirementActionManually } from './manualReview.ts';
import type { ReviewTarget } from './manualSupport.ts';

type ReviewedSchedule =
  | { readonly ok: true; readonly actions: RetirementActionRequest[] }
  | { readonly ok: false; readonly issues: readonly string[] };

/** The plan's actions with the draft in place of its target, or the issues that prevent it. */
export function reviewedSchedule(
  plan: Plan,
  target: ReviewTarget,
  draft: ManualEditorDraft,
  startYear: number,
): ReviewedSchedule {
  const built = buildRetirementActionManualIntent(target, draft, plan);
  if (!built.ok) return built;
  const review = reviewAndReplaceRetirementActionManually({
    plan,
    targetActionId: target.actionId,
    replacementIntent: built.intent,
  });
  if (review.status !== 'replacementReady') {
    return { ok: false, issues: review.issues.map(({ detail }) => detail) };
  }
  const { actionId } = review.replacement;
  const issue = retirementActionManualExecutionIssue(review.plan, actionId, startYear);
  return issue === null
    ? // Copied, because the result of a review is frozen.
      { ok: true, actions: structuredClone(review.plan.strategies.retirementActions) }
    : { ok: false, issues: [issue] };
}
