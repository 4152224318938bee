import { useEffect, useEffectEvent, useState } from 'react';
import type { ListedHouseholdMapAction } from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

type OpenFollowUps = ReadonlyMap<string, number>;

const NONE: OpenFollowUps = new Map();

/** How much is left to ask on the household map of each client with an intake. Nobody has 0. */
export function useOpenFollowUps(
  { listHouseholdMapActions }: Pick<DesktopApi['library'], 'listHouseholdMapActions'>,
  clients: readonly LibraryClient[] | null,
  sessions: readonly IntakeSession[] | null,
): OpenFollowUps {
  const [counts, setCounts] = useState(NONE);
  const { begin } = useLatestRequest();
  const read = useEffectEvent(async () => {
    const isWanted = begin();
    const withIntakes = new Set(sessions?.map(({ clientId }) => clientId));
    const read = (clients ?? [])
      .filter(({ id }) => withIntakes.has(id))
      .map(async ({ id }) => {
        // Whoever cannot be read has no badge, and takes nobody else's away.
        const actions = await listHouseholdMapActions(id).catch(() => null);
        return [id, actions?.ok ? openDiscoveryFollowUpCount(actions.value) : 0] as const;
      });
    const all = await Promise.all(read);
    if (isWanted()) setCounts(new Map(all.filter(([, count]) => count > 0)));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: other clients have follow-ups of their own
  useEffect(() => {
    read();
  }, [clients, sessions]);
  return counts;
}

function openDiscoveryFollowUpCount(actions: readonly ListedHouseholdMapAction[]): number {
  return actions.filter(({ corrupted, status }) => !corrupted && status === 'open').length;
}
