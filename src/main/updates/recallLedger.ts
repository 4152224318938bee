import type { LogCrashEvent } from '../log/crashLog.ts';
import {
  blankSealedState,
  mergeRecalledBuilds,
  type RecalledBuild,
  recalledBuildKey,
} from './sealedState.ts';
import { persistSealed, type SealedStateStore } from './sealedStore.ts';

/** Remembers recalled builds that could not be sealed yet. */
export interface RecallLedger {
  unsealed(): readonly RecalledBuild[];
  remember(builds: readonly RecalledBuild[]): void;
  /** Returns whether all remembered builds are sealed now. */
  persist(log: LogCrashEvent, store: SealedStateStore, lastTrustedTime: string): Promise<boolean>;
}

export function createRecallLedger(): RecallLedger {
  let builds: readonly RecalledBuild[] = [];
  return {
    unsealed: () => builds,
    remember(recalled) {
      builds = mergeRecalledBuilds(builds, recalled) ?? [];
    },
    async persist(log, store, lastTrustedTime) {
      if (builds.length === 0) return true;
      const taken = builds;
      const stored = await store.load();
      if (stored.kind === 'unreadable') return false;
      const base = stored.kind === 'ok' ? stored.state : blankSealedState(lastTrustedTime);
      const recalledBuilds = mergeRecalledBuilds(base.recalledBuilds, taken);
      if (!(await persistSealed(log, store, { ...base, recalledBuilds }))) return false;
      const sealed = new Set(taken.map(recalledBuildKey));
      builds = builds.filter((build) => !sealed.has(recalledBuildKey(build)));
      return true;
    },
  };
}
