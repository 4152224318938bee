import type { PlanParse } from '#engine/model/plan.ts';
import { usePlan } from '../form/planContext.ts';

/** Returns a function that copies the plan. Unsaved edits of an example go into the copy only. */
export function useCopyOfPlan(): (copy: () => Promise<PlanParse>) => Promise<PlanParse> {
  const { plan, update, discardPendingSave } = usePlan();
  return async (copy) => {
    const isExample = plan.origin === 'example';
    if (isExample) discardPendingSave();
    const copied = await copy().catch(() => STORE_FAILED);
    // If the copy failed, schedules the discarded edits to be saved, because otherwise they would
    // be lost.
    if (isExample && !copied.ok) update(() => {});
    return copied;
  };
}

const STORE_FAILED: PlanParse = {
  ok: false,
  issues: ['There may be no room left on this computer, or its storage is locked.'],
};
