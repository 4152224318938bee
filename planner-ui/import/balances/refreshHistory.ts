import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type {
  BalanceHistory,
  RefreshManualMapping,
  RefreshSnapshot,
} from '#engine/imports/balanceHistory.ts';

/** Stores the balance history of plans. Both functions reject if the storage itself fails. */
export interface BalanceHistoryStore {
  load(planId: string): Promise<BalanceHistory>;
  /** Changes take effect in the order of the calls. */
  change(planId: string, edit: (history: BalanceHistory) => BalanceHistory): Promise<void>;
}

export const NO_BALANCE_HISTORY: BalanceHistory = { snapshots: [], mappings: [] };

const SNAPSHOT_LIMIT_PER_PLAN = 10;

export type RefreshHistory = ReturnType<typeof refreshHistoryOf>;

/**
 * Reads and writes the balance history of a plan: the balances that were replaced, and which
 * accounts the user chose for those in brokers' files.
 */
export function refreshHistoryOf(planId: string, store: BalanceHistoryStore) {
  const change = (edit: (history: BalanceHistory) => Partial<BalanceHistory>) =>
    store.change(planId, (history) => ({ ...history, ...edit(history) }));

  return {
    listRefreshSnapshots: async (): Promise<readonly RefreshSnapshot[]> =>
      newestSnapshots((await store.load(planId)).snapshots),

    /** Returns whether the snapshot was stored. */
    saveRefreshSnapshot: (snapshot: RefreshSnapshot): Promise<boolean> =>
      change(({ snapshots }) => ({ snapshots: [...snapshots, snapshot] })).then(
        () => true,
        () => false,
      ),

    /**
     * Ignores errors, because a record that stays behind does no harm. `pruneRefreshSnapshots` and
     * `deleteRefreshManualMapping` do the same.
     */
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

    /** Replaces an earlier mapping for the same label. */
    saveRefreshManualMapping: (mapping: RefreshManualMapping): Promise<void> =>
      change(({ mappings }) => ({
        mappings: [...withoutLabel(mappings, mapping.normalizedBrokerLabel), mapping],
      })),
  };
}

/** The newest snapshots, the latest first. `pruneRefreshSnapshots` deletes the others. */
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
