import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type Answer, type RefusalReason, refuse } from '#archive-parser/records/answers.ts';
import type { IntakeSessionPatch } from '#archive-parser/records/intake/intakeInputs.ts';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { IntakeDecision } from '#engine/imports/importReview.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { intakeErrorNotice } from './intakeErrorNotice.ts';

/** The intake of a page. Every decision is stored at once, and shown once it is stored. */
export function useIntakeSession(sessionId: string, intake: DesktopApi['intake']) {
  const [session, setSession] = useState<IntakeSession | null>(null);
  const [loadError, setLoadError] = useState<string | null>(null);
  const [notice, tell] = useState<string | null>(null);
  const [changesUnderWay, setChangesUnderWay] = useState(0);
  const lastChange = useRef<Promise<unknown>>(Promise.resolve());
  const { begin } = useLatestRequest();
  const isShown = useRef<() => boolean>(() => true);

  const load = useEffectEvent(async () => {
    const isWanted = begin();
    isShown.current = isWanted;
    try {
      const loaded = await intake.loadSession(sessionId);
      if (!isWanted()) return;
      if (loaded.ok) setSession(loaded.value);
      else setLoadError(loadRefusal(loaded.reason));
    } catch (error) {
      const said = error instanceof Error ? error.message : '';
      if (isWanted()) setLoadError(said || 'Could not load the session.');
    }
  });
  useEffect(() => {
    load();
  }, []);

  /**
   * Sends a change once the previous one has been answered. Returns true if the change is known to
   * be stored and the page is still open.
   */
  async function change(
    send: () => Promise<Answer<IntakeSession>>,
    doing: string,
  ): Promise<boolean> {
    setChangesUnderWay((count) => count + 1);
    const sending = lastChange.current.then(send).catch(() => refuse('storage_error'));
    lastChange.current = sending;
    const changed = await sending;
    if (!isShown.current()) return false;
    setChangesUnderWay((count) => count - 1);
    tell(changed.ok ? null : intakeErrorNotice(changed.reason, doing));
    if (changed.ok) setSession(changed.value);
    return changed.ok;
  }

  const decide = (candidateId: string, decision: Omit<IntakeDecision, 'decidedAtIso'>) =>
    change(() => {
      const decidedAtIso = new Date().toISOString();
      return intake.setDecision(sessionId, candidateId, { ...decision, decidedAtIso });
    }, 'record the decision');

  return {
    session,
    loadError,
    notice,
    tell,
    isChanging: changesUnderWay > 0,
    decide,
    /**
     * Accepts the candidates one after another, and stops at the first refusal. Returns true if all
     * were accepted and the page is still open.
     */
    async acceptAll(candidateIds: readonly string[]): Promise<boolean> {
      for (const id of candidateIds) {
        if (!(await decide(id, { state: 'accepted' }))) return false;
      }
      return true;
    },
    setRefreshTarget: (candidateId: string, path: string | undefined) =>
      change(
        () => intake.setRefreshTarget(sessionId, candidateId, path),
        'select the refresh target',
      ),
    update: (patch: IntakeSessionPatch) =>
      change(() => intake.updateSession(sessionId, patch), 'update the session'),
  };
}

export type OpenIntake = ReturnType<typeof useIntakeSession>;

function loadRefusal(reason: RefusalReason): string {
  switch (reason) {
    case 'not_found':
      return 'This intake session no longer exists.';
    case 'corrupted':
      return 'This intake session could not be read (its stored data is unreadable).';
    default:
      return `Could not load the session (${reason}).`;
  }
}
