import type { Plan } from '#engine/model/plan.ts';
import { parseStoredPlan, StoredPlanError } from '../library/storedPlan.ts';

/** The plan that an intake's source gave, or the sentence that says why it cannot be read. */
export type IntakeDraft =
  | { readonly plan: Plan; readonly problem: null }
  | { readonly plan: null; readonly problem: string };

export function readIntakeDraft(json: string): IntakeDraft {
  try {
    return { plan: parseStoredPlan(json, 'The intake draft'), problem: null };
  } catch (error) {
    if (!(error instanceof StoredPlanError)) throw error;
    return { plan: null, problem: error.message };
  }
}
