import { useEffect, useEffectEvent, useState } from 'react';
import type { ListedHouseholdMapAction } from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

type OpenFollowUps = ReadonlyMap<string, number>;

const NONE: OpenFollowUps = new Map();

/**
 * The number of open follow-ups on the household map by client id, for clients with an intake.
 * Clients without open follow-ups are missing.
 */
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
        // A client whose follow-ups cannot be read has no badge. The other badges still appear.
        const actions = await listHouseholdMapActions(id).catch(() => null);
        return [id, actions?.ok ? openDiscoveryFollowUpCount(actions.value) : 0] as const;
      });
    const all = await Promise.all(read);
    if (isWanted()) setCounts(new Map(all.filter(([, count]) => count > 0)));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: reads again when the clients or sessions change
  useEffect(() => {
    read();
  }, [clients, sessions]);
  return counts;
}

function openDiscoveryFollowUpCount(actions: readonly ListedHouseholdMapAction[]): number {
  return actions.filter(({ corrupted, status }) => !corrupted && status === 'open').length;
}
