import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import type { PlanStore } from '#planner-ui/plans/planStore.ts';
import { planIdFromPathname } from '#planner-ui/shell/titles.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { setActiveLibraryClient } from '../library/activeClient.ts';
import { libraryPlanStore } from '../library/libraryPlanStore.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';

/** The library's plans. Returns a new store object when the open plan has to be read again. */
export function useLibraryPlans({ library, mcp }: Pick<DesktopApi, 'library' | 'mcp'>): PlanStore {
  const [store, setStore] = useState(libraryPlanStore);
  const openPlanId = planIdFromPathname(useLocation().pathname);

  // Makes the open plan's client the active one. Otherwise a copy of a plan that was found by a
  // search would be saved for another household.
  useEffect(() => {
    if (openPlanId === null) return;
    let isOpen = true;
    library.getPlanSummary(openPlanId).then((plan) => {
      if (isOpen && plan.ok) setActiveLibraryClient(plan.value.clientId);
    });
    return () => {
      isOpen = false;
    };
  }, [library, openPlanId]);

  // Tells the desktop process which plan is open, because AI apps may read that plan if the user
  // allows it.
  useEffect(() => {
    const reported =
      openPlanId === null ? mcp.clearActivePlan() : mcp.setActivePlan({ planId: openPlanId });
    reported.catch(() => {});
  }, [mcp, openPlanId]);

  useEffect(
    () =>
      mcp.onLibraryPlanSaved(({ planId, clientId }) => {
        dispatchLibraryUpdated({ selectClientId: clientId });
        if (planId === openPlanId) setStore({ ...libraryPlanStore });
      }),
    [mcp, openPlanId],
  );
  return store;
}
