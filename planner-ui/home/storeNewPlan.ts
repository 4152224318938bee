import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { newPlanName } from '../plans/planNames.ts';
import { type PlanStore, savePlanVia } from '../plans/planStore.ts';

/** Stores an empty plan under a name that none of `plans` has. Throws if it cannot be stored. */
export async function storeNewPlan(
  store: PlanStore,
  plans: readonly { readonly name: string }[],
): Promise<Plan> {
  const name = newPlanName(plans.map((plan) => plan.name));
  const saved = await savePlanVia(store, createEmptyPlan({ name }));
  if (!saved.ok) throw new Error(saved.issues.join('; '));
  return saved.plan;
}
