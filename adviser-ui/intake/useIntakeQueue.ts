import { useEffect, useEffectEvent, useState } from 'react';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useClients } from '../library/useClients.ts';

/** All intakes, with the clients and plans of the library. */
export function useIntakeQueue({ intake, library }: Pick<DesktopApi, 'intake' | 'library'>) {
  const [notice, tell] = useState<string | null>(null);
  const clients = useClients(library, tell);
  const [plans, setPlans] = useState<readonly PlanSummary[]>([]);
  /**
   * Null until the intakes are read and if they cannot be read. An empty list means that there are
   * none.
   */
  const [sessions, setSessions] = useState<readonly IntakeSession[] | null>(null);
  const { begin } = useLatestRequest();

  async function readSessions(): Promise<void> {
    const isWanted = begin();
    const read = await intake.listSessions().catch(() => null);
    if (!isWanted()) return;
    setSessions(read);
    if (!read) tell('The intake queue could not be read. Reopen the library and try again.');
  }
  const readAll = useEffectEvent(() => {
    readSessions();
    library
      .listPlans()
      .then(setPlans, () =>
        tell('Your plan list could not be read. Reopen the library and try again.'),
      );
  });
  useEffect(() => readAll(), []);

  return { clients, plans, sessions, notice, tell, readSessions };
}
