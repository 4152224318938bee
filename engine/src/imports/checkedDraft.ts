import { parsePlan } from '../model/parsePlan.ts';
import type { Plan } from '../model/planSchema.ts';
import type { DraftPlan, ImportReviewLine } from './importReview.ts';

/** What a reader makes of a file: a draft with all that is to be said of it, or one sentence. */
export type ReaderAnswer =
  ({ readonly ok: true } & DraftPlan) | { readonly ok: false; readonly message: string };

/** Every reader's last step: whatever a file says, its draft is a plan that opens. */
export function checkedDraft(
  plan: Plan,
  review: readonly ImportReviewLine[],
  made: 'mapped' | 'seeded' = 'mapped',
): ReaderAnswer {
  const parse = parsePlan(plan);
  return parse.ok
    ? { ok: true, plan: parse.plan, review }
    : { ok: false, message: `The ${made} plan failed validation: ${parse.issues.join('; ')}` };
}
