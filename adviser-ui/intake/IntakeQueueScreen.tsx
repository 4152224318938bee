import { useState } from 'react';
import { Link, useSearchParams } from 'react-router';
import { refuse } from '#archive-parser/records/answers.ts';
import {
  INTAKE_STATUSES,
  type IntakeSession,
} from '#archive-parser/records/intake/intakeSessionBody.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { FilterSelect } from '#planner-ui/kit/FilterSelect.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { discoveryPlanIdForIntakeRow } from '../household-map/discoveryPlan.ts';
import { clientNameOf } from '../library/useClients.ts';
import { AdviserPanel } from '../settings/AdviserPanel.tsx';
import { useAdviserState } from '../shell/useActingAdviser.ts';
import { DiscoveryFollowUpsBadge } from './DiscoveryFollowUpsBadge.tsx';
import styles from './IntakeQueue.module.css';
import { IntakeQueueList, isToDecide } from './IntakeQueueList.tsx';
import { intakeErrorNotice } from './intakeErrorNotice.ts';
import { STATUS_LABELS } from './intakeTexts.ts';
import { NewIntakeCard } from './NewIntakeCard.tsx';
import { useFirmIntakeTemplates } from './useFirmIntakeTemplates.ts';
import { useIntakeQueue } from './useIntakeQueue.ts';
import { useOpenFollowUps } from './useOpenFollowUps.ts';

const ANY_STATUS = { value: 'all', label: 'Any status' } as const;
const STATUSES = INTAKE_STATUSES.map((value) => ({ value, label: STATUS_LABELS[value] }));

/** The list of all intakes, and the form for a new one. */
export function IntakeQueueScreen({ desktop }: { readonly desktop: DesktopApi }) {
  const queue = useIntakeQueue(desktop);
  const { clients, plans, sessions, notice, tell, readSessions } = queue;
  const firmTemplates = useFirmIntakeTemplates(desktop.library, () => tell(TEMPLATES_UNREADABLE));
  const templates = Array.isArray(firmTemplates) ? firmTemplates : [];
  const followUps = useOpenFollowUps(desktop.library, clients, sessions);
  const adviser = useAdviserState(desktop.adviser);
  const { confirm, dialogs } = useDialogs();
  const [query] = useSearchParams();
  const addressedClient = query.get('clientId');
  const [isNew, setNew] = useState(addressedClient !== null);
  /**
   * Whether the form for a new intake was closed. Its close button is gone then, so the focus has
   * to move on.
   */
  const [wasClosed, setClosed] = useState(false);
  const [status, setStatus] = useState<'all' | IntakeSession['status']>('all');
  const shown = (sessions ?? []).filter((session) => status === 'all' || session.status === status);
  const toDecide = sessions?.filter(isToDecide).length;
  // An intake stores the e-mail of the adviser who received it, so a new one needs an adviser with
  // an e-mail.
  const isUnknown = adviser !== null && !(adviser.ok && adviser.value.acting?.email);

  const remove = async (session: IntakeSession, list: HTMLElement | null) => {
    const isSure = await confirm({
      title: `Delete the intake of ${clientNameOf(clients, session.clientId)}?`,
      body: `“${session.sourceName}” goes from the queue, with all that was decided about it. No plan is touched.`,
      confirmLabel: 'Delete intake',
      danger: true,
    });
    if (!isSure) return;
    const deleted = await desktop.intake
      .deleteSession(session.id)
      .catch(() => refuse('storage_error'));
    if (!deleted.ok) return tell(intakeErrorNotice(deleted.reason, 'delete the session'));
    await readSessions();
    // The focused button was removed together with its row.
    list?.focus();
  };

  return (
    <Workbench left="rows">
      <Pane
        label="Intakes"
        head={
          <div className={styles['head']}>
            <h1>Client intake</h1>
            <Link to="/intake/migrations">Migration batches</Link>
            <FilterSelect
              label="Status"
              options={[ANY_STATUS, ...STATUSES]}
              value={status}
              onCommit={setStatus}
            />
          </div>
        }
        foot={
          <div className={styles['foot']}>
            <NoticeBar notice={notice} onDismiss={() => tell(null)} />
            {sessions && `${toDecide} to decide, ${sessions.length} in all`}
          </div>
        }
      >
        {sessions && shown.length === 0 ? (
          <EmptyState>
            {sessions.length === 0
              ? 'What clients bring waits here until it has become a plan. Nothing has come in yet.'
              : 'No intake has this status.'}
          </EmptyState>
        ) : (
          <IntakeQueueList
            sessions={shown}
            nameOf={(clientId) => clientNameOf(clients, clientId)}
            badgeOf={(session) => {
              const count = followUps.get(session.clientId);
              const planId = discoveryPlanIdForIntakeRow(session, plans);
              return count && <DiscoveryFollowUpsBadge count={count} planId={planId} />;
            }}
            templates={templates}
            onDelete={remove}
          />
        )}
      </Pane>
      {isNew && isUnknown && (
        <Pane label="Who is working">
          <AdviserPanel adviser={desktop.adviser} />
        </Pane>
      )}
      {isNew && !isUnknown && clients && (
        <NewIntakeCard
          desktop={desktop}
          clients={clients}
          plans={plans}
          templates={templates}
          clientId={addressedClient}
          onLateSession={readSessions}
          onClose={() => {
            setNew(false);
            setClosed(true);
          }}
        />
      )}
      {!isNew && (
        <Pane label="New intake" isCard>
          <TakesFocus isWanted={wasClosed}>
            <EmptyState
              action={
                <Button kind="main" onClick={() => setNew(true)}>
                  New intake
                </Button>
              }
            >
              A client’s file or tax return becomes a plan once you have looked at its values.
            </EmptyState>
          </TakesFocus>
        </Pane>
      )}
      {dialogs}
    </Workbench>
  );
}

const TEMPLATES_UNREADABLE =
  "Your firm's intake templates could not be read, so no template can be picked here and template checks are not shown. Open Firm settings to see what happened.";
