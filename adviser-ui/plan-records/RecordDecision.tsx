/*
 * Picks the controls for a record from its kind and status: a draft can be submitted or discarded,
 * a pending record approved or withdrawn, and a record set aside on import can be settled. Any
 * other state renders nothing. The parts share the parent's `mutate`, which runs the library call
 * and refreshes the shown record, so the next render picks the controls for the new state. Each
 * call carries the revision of the record on screen.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { Answer } from '#archive-parser/records/answers.ts';
import { latestForkHistory } from '#archive-parser/records/planRecords/planRecordLineage.ts';
import type { StoredPlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { cleanText } from '#archive-parser/records/recordKinds.ts';
import { MAX_PLAN_RECORD_NOTE_CHARS } from '#archive-parser/records/recordLimits.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { CheckboxField } from '#planner-ui/form/CheckboxField.tsx';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { ChoiceButtons } from '#planner-ui/kit/ChoiceButtons.tsx';
import { clientLibrary } from '../library/clientLibrary.ts';
import styles from './RecordDecision.module.css';
import { distinctApproverRequired, isMadeBy, shortRecordId } from './recordPresentation.ts';
import type { RecordLists } from './useRecordLists.ts';

interface RecordDecisionProps {
  readonly record: StoredPlanRecord;
  readonly lists: RecordLists;
  readonly isBusy: boolean;
  /**
   * The call is passed as a function and not started beforehand, so the parent decides when it
   * runs. onDone is for what has to follow a success, such as leaving the page.
   */
  readonly mutate: (
    run: () => Promise<Answer<StoredPlanRecord | null>>,
    onDone?: () => void,
  ) => Promise<boolean>;
}

/** Offers what can be done with a record in its present state, at the foot of its card. */
export function RecordDecision(props: RecordDecisionProps) {
  const { record } = props;
  // A purged record takes no further decision; returning here also narrows the record to a live
  // one for the lines below.
  if (record.kind === 'purged') return null;
  const { lifecycle } = record;
  if (lifecycle.status === 'draft') return <DraftDecision {...props} />;
  if (lifecycle.status === 'pending-approval') return <ApprovalDecision {...props} />;
  // Reached only when the status is neither draft nor pending. The choice is offered while the
  // latest fork entry is 'fork-quarantined'; once a 'fork-resolved' entry is the latest, nothing
  // is shown.
  const fork = latestForkHistory(lifecycle);
  return fork?.kind === 'fork-quarantined' ? (
    <ForkDecision {...props} competingId={fork.competingApprovedRecordId} />
  ) : null;
}

function DraftDecision({ record: { id, lifecycle }, isBusy, mutate }: RecordDecisionProps) {
  const { revision } = lifecycle;
  const navigate = useNavigate();
  const { confirm, dialogs } = useDialogs();
  // Asks first, because a discarded draft cannot be brought back; submitting has no such question.
  // On success the page changes to the list, since the record shown here no longer exists.
  const discard = async () => {
    const isSure = await confirm({
      title: 'Discard this draft?',
      body: 'The plan itself stays as it is. The draft cannot be brought back.',
      confirmLabel: 'Discard',
      danger: true,
    });
    if (!isSure) return;
    await mutate(
      () => clientLibrary().discardPlanRecordDraft(id, revision),
      () => navigate('/records'),
    );
  };
  return (
    <div className={styles['actions']}>
      <Button isWorking={isBusy} onClick={discard}>
        Discard…
      </Button>
      <Button
        kind="main"
        isWorking={isBusy}
        onClick={() => mutate(() => clientLibrary().submitPlanRecord(id, revision))}
      >
        Submit for approval
      </Button>
      {dialogs}
    </div>
  );
}

/**
 * Three cases decide what is asked. A record made by somebody else needs nothing but an optional
 * note. An own record that requires a distinct approver shows an explanation and keeps Approve
 * disabled. An own record without that requirement can be approved after its maker ticks the
 * attestation.
 */
function ApprovalDecision({ record, lists, isBusy, mutate }: RecordDecisionProps) {
  const { id, lifecycle } = record;
  const { acting, settings } = lists;
  const { confirm, dialogs } = useDialogs();
  const [note, setNote] = useState('');
  const [isAttested, setAttested] = useState(false);
  // With nobody acting, null is compared with the maker's account.
  const isOwn = isMadeBy(record, acting?.accountId ?? null);
  const needsAnother = isOwn && distinctApproverRequired(record, settings);
  // The cleaned note is what gets stored, not the typed text. Null means the note was not
  // accepted, and that disables Approve.
  const approvalNote = cleanText(note, MAX_PLAN_RECORD_NOTE_CHARS);
  const expectedRevision = lifecycle.revision;

  // Asked for confirmation like a discard, but the record stays, so there is no navigation
  // afterwards: the returned record replaces the shown one and these controls give way.
  const withdraw = async () => {
    const isSure = await confirm({
      title: 'Withdraw this record?',
      body: 'It stays in the list as withdrawn, and can no longer be approved.',
      confirmLabel: 'Withdraw',
      danger: true,
    });
    if (isSure) await mutate(() => clientLibrary().withdrawPlanRecord(id, expectedRevision));
  };
  // The attestation is sent as ticked, so it is false for a record made by somebody else, whose
  // approver never sees the checkbox. The fallback to an empty note satisfies the type, as the
  // button is disabled while the note is null.
  const approve = () => {
    const approval = {
      expectedRevision,
      attestedSelfApproval: isAttested,
      approvalNote: approvalNote ?? '',
    };
    return mutate(() => clientLibrary().approvePlanRecord(id, approval));
  };
  return (
    <div className={styles['decision']}>
      {needsAnother ? (
        <p>
          You have made this record, and the firm names more than one adviser: another one has to
          approve it.
        </p>
      ) : (
        <TextField
          label="Approval note"
          placeholder="Optional"
          maxLength={MAX_PLAN_RECORD_NOTE_CHARS}
          value={note}
          onCommit={setNote}
        />
      )}
      {isOwn && !needsAnother && (
        <CheckboxField
          label="I have made this record myself, and the firm’s directory names no second active adviser."
          value={isAttested}
          onCommit={setAttested}
        />
      )}
      <div className={styles['actions']}>
        <span>{acting ? `As ${acting.displayName}` : 'Say under Settings who is working'}</span>
        <Button isWorking={isBusy} onClick={withdraw}>
          Withdraw…
        </Button>
        <Button
          kind="main"
          isWorking={isBusy}
          disabled={needsAnother || approvalNote === null || (isOwn && !isAttested)}
          onClick={approve}
        >
          Approve
        </Button>
      </div>
      {dialogs}
    </div>
  );
}

type Resolution = 'supersede' | 'keep-quarantined';

/**
 * Settles an imported record that competes with one approved here. No option is preselected, and
 * pressing one acts at once without a further question.
 */
function ForkDecision({
  record: { id, lifecycle },
  competingId,
  isBusy,
  mutate,
}: RecordDecisionProps & { readonly competingId: string }) {
  const expectedRevision = lifecycle.revision;
  // The choice buttons are given no busy flag, so a second press during a running change is
  // stopped here.
  const resolve = (resolution: Resolution) => {
    if (isBusy) return;
    mutate(() =>
      clientLibrary().resolveImportedPlanRecordFork(id, { expectedRevision, resolution }),
    );
  };
  return (
    <ChoiceButtons<Resolution>
      label="What shall this imported record be?"
      options={[
        {
          value: 'supersede',
          label: `Let it take the place of ${shortRecordId(competingId)}`,
          description: 'That one is superseded, and this is the plan’s approved record.',
        },
        {
          value: 'keep-quarantined',
          label: 'Keep it aside for good',
          description: 'The plan’s approved record stays the one that was here.',
        },
      ]}
      value={null}
      onCommit={resolve}
    />
  );
}
