import { useEffect, useState } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { usePlanStore } from '../../plans/PlanStoreProvider.tsx';
import { loadPlanVia, type PlanStore } from '../../plans/planStore.ts';

export interface LoadedPlans {
  readonly baseline: Plan | null;
  readonly proposal: Plan | null;
}

/**
 * Loads both plans together, so that the page never shows a newly chosen plan beside one that is no
 * longer chosen. `plans` is null until the first pair is loaded. `notice` reports the last failure,
 * even after the user has chosen another plan.
 */
export function useLoadedPlans(baselineId: string, proposalId: string) {
  const store = usePlanStore();
  const [plans, setPlans] = useState<LoadedPlans | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  useEffect(() => {
    let isCurrent = true;
    const loads = [baselineId, proposalId].map((id) => loadSide(store, id));
    Promise.all(loads).then((sides) => {
      if (!isCurrent) return;
      const [baseline = null, proposal = null] = sides.map(({ plan }) => plan);
      setPlans({ baseline, proposal });
      const refusal = sides.find((side) => side.refusal !== null)?.refusal;
      if (refusal) setNotice(refusal);
    });
    return () => {
      isCurrent = false;
    };
  }, [store, baselineId, proposalId]);
  return { plans, notice };
}

interface LoadedSide {
  readonly plan: Plan | null;
  readonly refusal: string | null;
}

async function loadSide(store: PlanStore, id: string): Promise<LoadedSide> {
  try {
    const load = await loadPlanVia(store, id);
    return load.ok
      ? { plan: load.plan, refusal: null }
      : { plan: null, refusal: `Could not load one of those plans (${load.reason}).` };
  } catch {
    return {
      plan: null,
      refusal:
        'One of those plans could not be read. Storage is unavailable in this browser right now.',
    };
  }
}
