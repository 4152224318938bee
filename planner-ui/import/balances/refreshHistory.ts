import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type {
  BalanceHistory,
  RefreshManualMapping,
  RefreshSnapshot,
} from '#engine/imports/balanceHistory.ts';

/** Where a plan's balance history is kept. Both reject where the store itself fails. */
export interface BalanceHistoryStore {
  load(planId: string): Promise<BalanceHistory>;
  /** Changes take effect in the order of the calls. */
  change(planId: string, edit: (history: BalanceHistory) => BalanceHistory): Promise<void>;
}

export const NO_BALANCE_HISTORY: BalanceHistory = { snapshots: [], mappings: [] };

const SNAPSHOT_LIMIT_PER_PLAN = 10;

export type RefreshHistory = ReturnType<typeof refreshHistoryOf>;

/** What earlier refreshes of a plan replaced, and which accounts somebody chose for them. */
export function refreshHistoryOf(planId: string, store: BalanceHistoryStore) {
  const change = (edit: (history: BalanceHistory) => Partial<BalanceHistory>) =>
    store.change(planId, (history) => ({ ...history, ...edit(history) }));

  return {
    listRefreshSnapshots: async (): Promise<readonly RefreshSnapshot[]> =>
      newestSnapshots((await store.load(planId)).snapshots),

    /** Answers whether it is stored now. */
    saveRefreshSnapshot: (snapshot: RefreshSnapshot): Promise<boolean> =>
      change(({ snapshots }) => ({ snapshots: [...snapshots, snapshot] })).then(
        () => true,
        () => false,
      ),

    /** Does what it can, as the two below: nothing that stays behind does any harm. */
    deleteRefreshSnapshot: (id: string): Promise<void> =>
      change(({ snapshots }) => ({ snapshots: snapshots.filter((one) => one.id !== id) })).catch(
        ignore,
      ),

    pruneRefreshSnapshots: (): Promise<void> =>
      change(({ snapshots }) => ({ snapshots: newestSnapshots(snapshots) })).catch(ignore),

    deleteRefreshManualMapping: (label: string): Promise<void> =>
      change(({ mappings }) => ({ mappings: withoutLabel(mappings, label) })).catch(ignore),

    listRefreshManualMappings: (): Promise<readonly RefreshManualMapping[]> =>
      store.load(planId).then(
        ({ mappings }) => mappings,
        () => [],
      ),

    /** In place of the one that there was for the same label. */
    saveRefreshManualMapping: (mapping: RefreshManualMapping): Promise<void> =>
      change(({ mappings }) => ({
        mappings: [...withoutLabel(mappings, mapping.normalizedBrokerLabel), mapping],
      })),
  };
}

/** As they are listed, and as many as stay. */
export function newestSnapshots(snapshots: readonly RefreshSnapshot[]): readonly RefreshSnapshot[] {
  return snapshots
    .toSorted(
      (a, b) => compareCodeUnits(b.appliedAtIso, a.appliedAtIso) || compareCodeUnits(b.id, a.id),
    )
    .slice(0, SNAPSHOT_LIMIT_PER_PLAN);
}

const withoutLabel = (mappings: readonly RefreshManualMapping[], label: string) =>
  mappings.filter(({ normalizedBrokerLabel }) => normalizedBrokerLabel !== label);

const ignore = () => {};
