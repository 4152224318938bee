import type { Plan } from '#engine/model/plan.ts';
import { isExamplePlanId } from '#planner-ui/plans/examplePlanId.ts';
import { setRefusedEdits } from '#planner-ui/workspace/unstoredEdits.ts';
import { clientLibrary } from '../library/clientLibrary.ts';

/**
 * Drops unsaved edits of plans that are no longer in the library. A restore may bring such a plan
 * back, and opening it would then save the old edits over it.
 */
export async function forgetEditsOfGonePlans(plans: readonly Plan[]): Promise<void> {
  for (const { id } of plans) {
    if (isExamplePlanId(id)) continue;
    const stored = await clientLibrary().getPlanSummary(id);
    if (!stored.ok && stored.reason === 'not_found') setRefusedEdits(id, null);
  }
}
