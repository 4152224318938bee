import { useEffect, useEffectEvent, useState } from 'react';
import { Link } from 'react-router';
import { refuse } from '#archive-parser/records/answers.ts';
import type { ListedHouseholdMapAction } from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { openActions } from '../../household-map/discoveryViewModel.ts';
import { FollowUpList } from '../../household-map/FollowUpList.tsx';
import { followUpErrorText } from '../../household-map/useDiscoveryRecords.ts';
import { useRecordChanges } from '../../library/useRecordChanges.ts';
import { Alert } from './Alert.tsx';

interface DiscoveryActionsPanelProps {
  readonly library: LibraryApi;
  readonly clientId: string;
  /** The plan whose discovery map the panel links to. */
  readonly planId: string;
}

/**
 * Lists the household's open follow-ups, so that they are at hand during a meeting. Another
 * `clientId` does not make it read again, so the panel must be mounted anew for another client.
 */
export function DiscoveryActionsPanel({ library, clientId, planId }: DiscoveryActionsPanelProps) {
  // Null before the follow-ups are read, and if that fails, which is not the same as having none.
  const [actions, setActions] = useState<readonly ListedHouseholdMapAction[] | null>(null);
  const [isRead, setRead] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { begin } = useLatestRequest();

  const load = async () => {
    const isWanted = begin();
    const listed = await library
      .listHouseholdMapActions(clientId)
      .catch(() => refuse('storage_error'));
    if (!isWanted()) return;
    setRead(true);
    setActions(listed.ok ? listed.value : null);
    setError(listed.ok ? null : followUpErrorText(listed.reason));
  };
  const open = useEffectEvent(load);
  useEffect(() => {
    open();
  }, []);
  const { isBusy, change } = useRecordChanges({
    tell: setError,
    textOf: followUpErrorText,
    reload: load,
  });

  if (!isRead) return null;
  const followUps = openActions(actions ?? []);
  return (
    <section aria-label="Discovery follow-ups">
      {error && <Alert>{error}</Alert>}
      {actions?.some(({ corrupted }) => corrupted) && (
        <Alert>
          One or more encrypted discovery follow-ups are unreadable and were left unchanged.
        </Alert>
      )}
      <Fold title={`Discovery follow-ups${actions ? ` (${followUps.length})` : ''}`}>
        <p>
          Open household-map items recorded for this household. Closing one does not change the
          plan.
        </p>
        <Link to={`/household-map/${planId}`}>Open discovery map</Link>
        {actions && (
          <FollowUpList
            actions={followUps}
            subjectOf={({ nodeKey }) => nodeKey}
            isBusy={isBusy}
            onClose={({ id, revision: expectedRevision }, status) =>
              change(
                () => library.updateHouseholdMapAction(id, { expectedRevision, status }),
                (closed) => setActions(actions.map((one) => (one.id === id ? closed : one))),
              )
            }
          />
        )}
      </Fold>
    </section>
  );
}
