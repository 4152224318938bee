import { parsePlan } from '../model/parsePlan.ts';
import type { Plan } from '../model/planSchema.ts';
import type { DraftPlan, ImportReviewLine } from './importReview.ts';

/**
 * What an import returns: a draft of a plan with its review lines, or a message that says why there
 * is none.
 */
export type ReaderAnswer =
  ({ readonly ok: true } & DraftPlan) | { readonly ok: false; readonly message: string };

/** Checks that a draft is a plan that opens, whatever the file contained. */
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
