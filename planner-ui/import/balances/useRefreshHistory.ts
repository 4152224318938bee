import { useEffect, useMemo, useState } from 'react';
import type { RefreshSnapshot } from '#engine/imports/balanceHistory.ts';
import { isExamplePlanId } from '../../plans/examplePlanId.ts';
import { usePlanStore } from '../../plans/PlanStoreProvider.tsx';
import { deviceBalanceHistory } from './deviceBalanceHistory.ts';
import { newestSnapshots, refreshHistoryOf } from './refreshHistory.ts';

/** The refreshes of a plan that can be taken back. */
export function useRefreshHistory(planId: string) {
  const store = usePlanStore();
  const history = useMemo(() => {
    const kept = isExamplePlanId(planId) ? undefined : store.balanceHistory;
    return refreshHistoryOf(planId, kept ?? deviceBalanceHistory);
  }, [planId, store]);
  const [snapshots, setSnapshots] = useState<readonly RefreshSnapshot[]>([]);
  useEffect(() => {
    let isCurrent = true;
    history.listRefreshSnapshots().then(
      (stored) => isCurrent && setSnapshots(stored),
      // One that cannot be read is shown as empty: balances can be renewed without it.
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [history]);

  /**
   * Notes what a change is about to replace, and answers whether that is stored. Null: by now nobody
   * waits for the change.
   */
  const keepSnapshot = async (
    snapshot: RefreshSnapshot,
    isWanted: () => boolean,
  ): Promise<boolean | null> => {
    const isStored = await history.saveRefreshSnapshot(snapshot);
    if (!isWanted()) {
      history.deleteRefreshSnapshot(snapshot.id);
      return null;
    }
    setSnapshots((listed) => newestSnapshots([snapshot, ...listed]));
    history.pruneRefreshSnapshots();
    return isStored;
  };
  return { history, snapshots, keepSnapshot };
}
