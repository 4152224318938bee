import {
  createContext,
  type ReactNode,
  use,
  useEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import type { Plan } from '#engine/model/plan.ts';
import { ParsedIssuesCtx, PlanCtx, parsedIssuesOf } from '../form/planContext.ts';
import { RemovalsCtx } from '../kit/removals.ts';
import { usePlanStore, useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import { PlanLoadError } from './PlanLoadError.tsx';
import { PlanSession } from './planSession.ts';
import { useClockYear } from './useClockYear.ts';

interface PlanProviderProps {
  readonly planId: string;
  readonly children: ReactNode;
}

/** Opens a plan and provides it to the screens inside, for as long as it is shown. */
export function PlanProvider({ planId, children }: PlanProviderProps) {
  const store = usePlanStore();
  const isReadOnly = useWorkspaceReadOnly();
  const clockYear = useClockYear();
  const [session] = useState(() => new PlanSession());
  const state = useSyncExternalStore(session.subscribe, session.getState);

  useEffect(() => session.setReadOnly(isReadOnly), [session, isReadOnly]);
  useEffect(() => {
    session.open(planId, store);
  }, [session, planId, store]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: has to run again in a new year
  useEffect(() => session.checkStartYear(), [session, clockYear]);
  useEffect(() => {
    const flush = () => session.flush();
    const flushWhenHidden = () => {
      if (document.visibilityState === 'hidden') session.flush();
    };
    window.addEventListener('pagehide', flush);
    document.addEventListener('visibilitychange', flushWhenHidden);
    return () => {
      window.removeEventListener('pagehide', flush);
      document.removeEventListener('visibilitychange', flushWhenHidden);
      session.close();
    };
  }, [session]);

  const { plan, soundPlan, saveState, issues, loadError, repairs, removed } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: screens have to calculate again in a new year
  const context = useMemo(
    () =>
      plan && {
        plan,
        update: session.update,
        discardPendingSave: session.discardPendingSave,
        saveState,
        issues,
      },
    [session, plan, saveState, issues, clockYear],
  );
  const parsedIssues = useMemo(() => plan && parsedIssuesOf(issues, plan), [plan, issues]);
  const repairsOfPlan = useMemo(
    () => ({
      repairs: repairs?.planId === planId ? repairs.repairs : [],
      dismiss: session.dismissRepairs,
    }),
    [session, repairs, planId],
  );

  const removals = useMemo(
    () => ({ removed: removed?.item ?? null, remove: session.remove, putBack: session.putBack }),
    [session, removed],
  );

  if (loadError?.planId === planId) return <PlanLoadError reason={loadError.reason} />;
  if (!context || loadError) {
    return <div role="status" aria-label="Loading plan" aria-busy="true" />;
  }
  return (
    <PlanCtx value={context}>
      <ParsedIssuesCtx value={parsedIssues}>
        <SoundPlanCtx value={soundPlan}>
          <PlanRepairCtx value={repairsOfPlan}>
            <RemovalsCtx value={removals}>{children}</RemovalsCtx>
          </PlanRepairCtx>
        </SoundPlanCtx>
      </ParsedIssuesCtx>
    </PlanCtx>
  );
}

interface PlanRepairs {
  readonly repairs: readonly PlanRepair[];
  readonly dismiss: () => void;
}

const PlanRepairCtx = createContext<PlanRepairs>({ repairs: [], dismiss: () => {} });

/** The repairs that were made when the open plan was read, until the user dismisses them. */
export const usePlanRepairs = (): PlanRepairs => use(PlanRepairCtx);

const SoundPlanCtx = createContext<Plan | null>(null);

/**
 * The last version of the open plan that passed the plan's schema. Figures are computed from it,
 * because the latest edit may not be valid.
 */
export function useSoundPlan(): Plan {
  const plan = use(SoundPlanCtx);
  if (plan === null) throw new Error('useSoundPlan must be used inside <PlanProvider>');
  return plan;
}
