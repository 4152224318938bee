import type { PlanParse } from '#engine/model/plan.ts';
import { usePlan } from '../form/planContext.ts';

/** Makes a copy of the open plan. Of an example, edits that are not stored yet go with the copy alone. */
export function useCopyOfPlan(): (copy: () => Promise<PlanParse>) => Promise<PlanParse> {
  const { plan, update, discardPendingSave } = usePlan();
  return async (copy) => {
    const isExample = plan.origin === 'example';
    if (isExample) discardPendingSave();
    const copied = await copy().catch(() => STORE_FAILED);
    // Without a copy, those edits would be nowhere.
    if (isExample && !copied.ok) update(() => {});
    return copied;
  };
}

const STORE_FAILED: PlanParse = {
  ok: false,
  issues: ['There may be no room left on this computer, or its storage is locked.'],
};
