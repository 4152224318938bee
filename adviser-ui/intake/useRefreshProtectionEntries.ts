import { useEffect, useEffectEvent, useState } from 'react';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { NO_PROTECTION, type RefreshProtection } from '#planner-ui/import/refreshProtection.tsx';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useLibraryUpdated } from '../library/libraryUpdated.ts';
import { protectedAccountsForPlan } from './refreshProtection.ts';

type Sources = Pick<DesktopApi, 'library' | 'intake'>;
type Entries = RefreshProtection['entries'];

/** How long to wait after the first, second and third failed reading. */
const RETRY_DELAYS_MS = [500, 2_000, 8_000];

/**
 * The accounts that approved intakes protect in the open plan. The result is `pending` until they
 * are read, because an empty list would mean that nothing is protected.
 */
export function useRefreshProtectionEntries(
  planId: string | null,
  sources: Sources,
): RefreshProtection {
  const [derived, setDerived] = useState<{ readonly planId: string; readonly entries: Entries }>();
  const { begin, invalidate } = useLatestRequest();

  const derive = useEffectEvent(async () => {
    if (planId === null) return;
    const isWanted = begin();
    for (const delay of [...RETRY_DELAYS_MS, null]) {
      const entries = await deriveEntries(planId, sources).catch(() => null);
      if (!isWanted()) return;
      if (entries) return setDerived({ planId, entries });
      if (delay === null) return;
      await new Promise((resolve) => setTimeout(resolve, delay));
      if (!isWanted()) return;
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another plan has protections of its own
  useEffect(() => {
    derive();
    return () => {
      invalidate();
      // If the user comes back to this plan, an intake for it may have been approved meanwhile.
      setDerived(undefined);
    };
  }, [planId, invalidate]);
  useLibraryUpdated(() => derive());

  if (planId === null) return NO_PROTECTION;
  return derived?.planId === planId
    ? { entries: derived.entries, pending: false }
    : { entries: NO_PROTECTION.entries, pending: true };
}

/** Null if the plan cannot be read now. */
async function deriveEntries(
  planId: string,
  { library, intake }: Sources,
): Promise<Entries | null> {
  const plan = (await library.listPlans()).find(({ id }) => id === planId);
  if (!plan) return NO_PROTECTION.entries;
  const loaded = await library.loadPlan(planId);
  const document = loaded.ok ? parseJson(loaded.value) : undefined;
  if (document === undefined) return null;
  const sessions = await intake.listSessions(plan.clientId);
  const entries = protectedAccountsForPlan(
    sessions.filter(({ approvedPlanId }) => approvedPlanId === planId),
    document,
  );
  return entries.length > 0 ? entries : NO_PROTECTION.entries;
}
