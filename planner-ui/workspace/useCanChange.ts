import type { Plan } from '#engine/model/plan.ts';
import { usePlan } from '../form/planContext.ts';
import { useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';

/** Whether the open plan takes what was found for this one: nothing may be written for another version of it. */
export function useCanChange(foundFor: Plan | null): boolean {
  const { plan } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  return plan === foundFor && !isReadOnly;
}
