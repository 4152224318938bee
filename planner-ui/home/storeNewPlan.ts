import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { newPlanName } from '../plans/planNames.ts';
import { type PlanStore, savePlanVia } from '../plans/planStore.ts';

/** Stores a plan with nothing in it yet, under a name of its own. Throws where the store does not take it. */
export async function storeNewPlan(
  store: PlanStore,
  plans: readonly { readonly name: string }[],
): Promise<Plan> {
  const name = newPlanName(plans.map((plan) => plan.name));
  const saved = await savePlanVia(store, createEmptyPlan({ name }));
  if (!saved.ok) throw new Error(saved.issues.join('; '));
  return saved.plan;
}
