import { useMemo, useState } from 'react';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { clientPresentationPayload } from './clientPayload.ts';
import type { MeetingSelection } from './meetingSelection.ts';
import { PresentationControls } from './PresentationControls.tsx';
import type { MeetingData } from './readMeeting.ts';
import { riskRunView } from './riskTexts.ts';
import type { MeetingPhases } from './useMeetingFigures.ts';
import { usePresentationWindow } from './usePresentationWindow.ts';

interface ClientDisplayProps {
  readonly presentation: DesktopApi['presentation'];
  readonly data: Pick<MeetingData, 'client' | 'baselinePlan'>;
  readonly selection: MeetingSelection;
  readonly phases: MeetingPhases;
}

/**
 * Sends the figures of the chosen card to the client's display, and controls that display. The
 * display closes with the meeting.
 */
export function ClientDisplay({
  presentation,
  data: { client, baselinePlan },
  selection: { card, runPlans },
  phases,
}: ClientDisplayProps) {
  const [hasHouseholdMap, setHasHouseholdMap] = useState(false);
  const payload = useMemo(
    () =>
      clientPresentationPayload(
        { client, baselinePlan },
        card,
        phases,
        (runs) => riskRunView(runs, runPlans),
        hasHouseholdMap,
      ),
    [client, baselinePlan, card, phases, runPlans, hasHouseholdMap],
  );
  const display = usePresentationWindow(presentation, payload);
  return (
    <PresentationControls
      display={display}
      hasHouseholdMap={hasHouseholdMap}
      setHasHouseholdMap={setHasHouseholdMap}
    />
  );
}
