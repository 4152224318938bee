import type { Plan } from '#engine/model/plan.ts';
import { isExamplePlanId } from '#planner-ui/plans/examplePlanId.ts';
import { setRefusedEdits } from '#planner-ui/workspace/unstoredEdits.ts';
import { clientLibrary } from '../library/clientLibrary.ts';

/**
 * Of plans with edits that the library did not take, some may be deleted. A restore brings them back, and
 * whoever opens one then would save those edits over it.
 */
export async function forgetEditsOfGonePlans(plans: readonly Plan[]): Promise<void> {
  for (const { id } of plans) {
    if (isExamplePlanId(id)) continue;
    const stored = await clientLibrary().getPlanSummary(id);
    if (!stored.ok && stored.reason === 'not_found') setRefusedEdits(id, null);
  }
}
