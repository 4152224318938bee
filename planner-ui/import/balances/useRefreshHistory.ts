import { useEffect, useMemo, useState } from 'react';
import type { RefreshSnapshot } from '#engine/imports/balanceHistory.ts';
import { isExamplePlanId } from '../../plans/examplePlanId.ts';
import { usePlanStore } from '../../plans/PlanStoreProvider.tsx';
import { deviceBalanceHistory } from './deviceBalanceHistory.ts';
import { newestSnapshots, refreshHistoryOf } from './refreshHistory.ts';

/** The balance history of a plan, with which refreshes can be taken back. */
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
      // Shows an unreadable history as empty, because balances can be updated without it.
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [history]);

  /**
   * Stores the figures that a change is about to replace. Returns whether they were stored, or null
   * if `isWanted` returns false afterwards.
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
