import type { Plan } from '#engine/model/plan.ts';
import { usePlan } from '../form/planContext.ts';
import { useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';

/**
 * Whether a result that was computed for `foundFor` may be written into the open plan. False if the
 * plan was edited since, or if the workspace is read-only.
 */
export function useCanChange(foundFor: Plan | null): boolean {
  const { plan } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  return plan === foundFor && !isReadOnly;
}
