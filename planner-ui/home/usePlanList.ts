import { useEffect, useState } from 'react';
import { newestFirst, type PlanSummary } from '../plans/deviceDatabase.ts';
import { devicePlanStore } from '../plans/devicePlanStore.ts';
import { listPlansVia } from '../plans/listPlansVia.ts';
import { compareWithCopies } from '../plans/lostPlans.ts';
import { usePlanStore } from '../plans/PlanStoreProvider.tsx';

interface ListedPlans {
  readonly stored: readonly PlanSummary[];
  /** Plans that the window's storage has lost, so that only their copies exist. */
  readonly lost: readonly PlanSummary[];
}

/**
 * The user's plans. Lists the stored ones at once, then adds what only the copies of plans contain:
 * newer versions and lost plans.
 */
export function usePlanList(lastChange: unknown) {
  const store = usePlanStore();
  /** Null until it is known which plans there are. */
  const [plans, setPlans] = useState<ListedPlans | null>(null);
  const [isUnreadable, setUnreadable] = useState(false);
  const [changes, setChanges] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: reads the plans again after each change
  useEffect(() => {
    let isCurrent = true;
    const show = (found: ListedPlans) => {
      if (!isCurrent) return;
      setPlans(found);
      setUnreadable(false);
    };
    const list = async () => {
      const stored = await listPlansVia(store);
      // An empty list is not shown yet, because the plans may only be lost: nobody should read that
      // there are none.
      if (stored.length > 0) show({ stored, lost: [] });
      // Only `devicePlanStore` has copies.
      const { newer, lost } =
        store === devicePlanStore ? await compareWithCopies(stored).catch(() => NO_NEWS) : NO_NEWS;
      if (stored.length === 0 || newer.length + lost.length > 0) {
        const versions = new Map([...stored, ...newer].map((plan) => [plan.id, plan]));
        show({ stored: newestFirst([...versions.values()]), lost });
      }
    };
    list().catch(() => setUnreadable(true));
    return () => {
      isCurrent = false;
    };
  }, [store, lastChange, changes]);
  return { plans, isUnreadable, listAgain: () => setChanges((count) => count + 1) };
}

const NO_NEWS = { newer: [], lost: [] };
