/*
 * Shows one entry of a batch as a card and lets the adviser record the client’s approval or
 * exclude the household. The entry arrives through the props, but the intake behind it is loaded
 * separately, so the card is first drawn without it. Decisions go through `open.mutate`, and the
 * card shows their effect only when new props arrive. Once the batch has `completedAtIso`, the
 * buttons are gone.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Link } from 'react-router';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type {
  MigrationBatch,
  MigrationBatchEntryView,
} from '#archive-parser/records/intake/migrationBatchBody.ts';
import { MAX_EXCLUSION_REASON_CHARS } from '#archive-parser/records/recordLimits.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { Pane } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { formatSize } from '../../backups/backupTexts.ts';
import { clientAddress } from '../../library/clientAddress.ts';
import { shortDay } from '../../monitoring/shortDay.ts';
import { SOURCE_LABELS, STATUS_LABELS } from '../intakeTexts.ts';
import styles from './migrations.module.css';
import { canBeExcluded, isDone, isWarned, STATE_LABELS, waitsFor } from './migrationTexts.ts';
import type { OpenBatch } from './useMigrationBatch.ts';

interface BatchEntryCardProps {
  readonly batch: MigrationBatch;
  readonly entry: MigrationBatchEntryView;
  readonly open: OpenBatch;
  readonly desktop: DesktopApi;
  readonly foot: ReactNode;
}

/** One household of a batch: what it waits for, and what can be decided about it. */
export function BatchEntryCard({ batch, entry, open, desktop, foot }: BatchEntryCardProps) {
  const { clientName, clientId, sessionId, source, state, exclusion, clientApproval } = entry;
  // While this is null, the card has neither the link to the intake nor the fact “Intake”.
  const intake = useIntakeOf(sessionId, desktop.intake);
  // Keeps the state of the first render, since `useState` ignores later arguments. The pill asks
  // for focus only when the state differs from it, so a card that has just appeared does not ask.
  // The `key` on `TakesFocus` mounts it anew at each change of state.
  const [stateAtFirst] = useState(state);
  // A warning wins over being done if both hold.
  const tone = isWarned(entry) ? 'warn' : isDone(entry) ? 'muted' : 'accent';
  return (
    <Pane label={clientName} isCard foot={foot}>
      <div className={styles['entry']}>
        <div className={styles['top']}>
          <TakesFocus key={state} isWanted={state !== stateAtFirst}>
            <StatusPill tone={tone}>{STATE_LABELS[state]}</StatusPill>
          </TakesFocus>
          {intake && <Link to={`/intake/${sessionId}`}>Open the intake</Link>}
        </div>
        <h2>
          <Link to={clientAddress(clientId)}>{clientName}</Link>
        </h2>
        <p>{waitsFor(entry, batch)}</p>
        <Facts
          items={[
            { term: 'Source', value: SOURCE_LABELS[source.sourceType] },
            { term: 'File', value: `${source.sourceName}, ${formatSize(source.sourceBytes)}` },
            { term: 'Received', value: shortDay(source.asOfIso) },
            ...(intake ? [{ term: 'Intake', value: intakeText(intake) }] : []),
            ...(clientApproval
              ? [
                  {
                    term: 'Agreed',
                    value: noted(clientApproval.approvedAtIso, clientApproval.approvedByAccount),
                  },
                ]
              : []),
            ...(exclusion
              ? [
                  {
                    term: 'Excluded',
                    value: noted(exclusion.excludedAtIso, exclusion.excludedByAccount),
                  },
                  { term: 'Reason', value: exclusion.reason },
                ]
              : []),
          ]}
        />
        {batch.completedAtIso === undefined && (
          <EntryDecisions batchId={batch.id} entry={entry} open={open} desktop={desktop} />
        )}
      </div>
    </Pane>
  );
}

/** Null until the intake is read, and if it cannot be read. */
function useIntakeOf(sessionId: string, intake: DesktopApi['intake']): IntakeSession | null {
  const [session, setSession] = useState<IntakeSession | null>(null);
  // Depends on the `intake` object itself, so a caller that passed a new one at each render would
  // start a new load each time.
  useEffect(() => {
    // Cleared when the card goes away or the session changes. Without it, a slow answer for the
    // earlier session could overwrite that for the later one.
    let isShown = true;
    intake.loadSession(sessionId).then((loaded) => {
      if (isShown && loaded.ok) setSession(loaded.value);
    });
    return () => {
      isShown = false;
    };
  }, [sessionId, intake]);
  return session;
}

/** "In review, 2 values to decide" */
function intakeText({ status, candidates }: IntakeSession): string {
  // Only undecided candidates count. At zero the status label stands alone, as in “In review”.
  const pending = candidates.filter(({ decision }) => decision.state === 'pending').length;
  const label = STATUS_LABELS[status];
  return pending === 0 ? label : `${label}, ${countOf(pending, 'value')} to decide`;
}

const noted = (atIso: string, account: string) => `${shortDay(atIso)}, ${account}`;

interface EntryDecisionsProps {
  readonly batchId: string;
  readonly entry: MigrationBatchEntryView;
  readonly open: OpenBatch;
  readonly desktop: DesktopApi;
}

function EntryDecisions({ batchId, entry, open, desktop }: EntryDecisionsProps) {
  const { migrations } = desktop;
  const { prompt, dialogs } = useDialogs();
  const exclude = async () => {
    const reason = await prompt({
      title: `Exclude ${entry.clientName}?`,
      label: 'Reason',
      maxLength: MAX_EXCLUSION_REASON_CHARS,
      confirmLabel: 'Exclude',
    });
    // Ends here if the prompt gave nothing or only blanks. The trimming serves this test alone:
    // the reason is passed on as typed.
    if (!reason?.trim()) return;
    // The call is wrapped in a function, so it has not started when `mutate` receives it.
    await open.mutate(
      () => migrations.excludeEntry(batchId, entry.id, reason),
      'exclude the household',
    );
  };
  // The buttons depend on separate conditions: approval needs exactly the state `approval-needed`,
  // while exclusion goes by `canBeExcluded`.
  return (
    <div className={styles['buttons']}>
      {entry.state === 'approval-needed' && (
        <Button
          small
          isWorking={open.isBusy}
          onClick={() =>
            open.mutate(
              () => migrations.recordApproval(batchId, entry.id),
              'record the client’s approval',
            )
          }
        >
          Record the client’s approval
        </Button>
      )}
      {canBeExcluded(entry) && (
        <Button kind="quiet" small onClick={exclude}>
          Exclude…
        </Button>
      )}
      {dialogs}
    </div>
  );
}
