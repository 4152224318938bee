/*
 * Shows the card in which the adviser directory and the retention rule are edited, and from which
 * eligible records lose their content. One call of `useRecordGovernance` supplies the values and
 * the actions, and the panel hands that same object to its sections, so they and the shared reason
 * and save button work on one state. Only the advisers offered for entry come by another way: the
 * directory section reads them through `adviser` and keeps them itself. Content removal has a
 * fixed order: a preview that finds records, then the typed word, then the button.
 */
import { useEffect, useEffectEvent, useId, useState } from 'react';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import {
  MAX_RETENTION_YEARS,
  MIN_RETENTION_YEARS,
} from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import {
  MAX_ADVISOR_NAME_CHARS,
  MAX_PLAN_RECORD_NOTE_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { useLocalText } from '#planner-ui/form/useLocalText.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import type { AdviserApi } from '#window-bridge/adviserApi.ts';
import styles from './RecordGovernancePanel.module.css';
import { useRecordGovernance } from './useRecordGovernance.ts';

interface RecordGovernancePanelProps {
  readonly adviser: AdviserApi;
}

/**
 * Taken from the hook's return type, so a value or action added to the hook reaches the sections
 * without a second declaration to keep in step.
 */
type Governance = ReturnType<typeof useRecordGovernance>;

/**
 * Edits the directory of advisers, and the rule for when superseded and withdrawn records may lose
 * their content. The directory determines whether a second adviser has to approve a record.
 */
export function RecordGovernancePanel({ adviser }: RecordGovernancePanelProps) {
  // Called once here and passed down. A section that called the hook itself would get its own
  // React state, and its edits would not be those that the save button acts on.
  const governance = useRecordGovernance();
  const { settings, notice, setNotice, isBusy, reason } = governance;
  const pending = settings?.pendingProposal;
  // The warning names only the advisers who would be active after the change, so one who is being
  // deactivated shows by absence. If the proposal leaves nobody active, the joined names are an
  // empty string and the text falls back to "none".
  const proposed = pending?.advisorIdentities.filter(({ active }) => active) ?? [];
  return (
    <Card
      title="Plan-record governance"
      hint="The advisor directory is an approval-policy list, not a login system. Two or more active names require a distinct approver. Reducing the active list below two while a second advisor is still named needs that second advisor’s confirmation. Retention never deletes drafts, pending approvals, or the current approved record. Older backups and already exported packages keep their earlier content."
    >
      <div className={styles['panel']}>
        {settings?.restoredFromBackup && (
          <p role="status">
            These settings were restored from a backup. The advisor list and retention came from
            that file; this app rewrote the history as a single restored-from-backup event.
          </p>
        )}
        <NoticeBar
          className={styles['notice'] ?? ''}
          notice={notice}
          onDismiss={() => setNotice(null)}
        />
        {pending && (
          <Notice
            kind="warn"
            action={
              <Button small isWorking={isBusy} onClick={governance.confirmProposal}>
                Confirm directory change
              </Button>
            }
          >
            <strong>
              Pending confirmation from {pending.proposedAtIso}: {pending.reason}
            </strong>{' '}
            Proposed active advisors:{' '}
            {proposed.map(({ displayName }) => displayName).join(', ') || 'none'}.
          </Notice>
        )}
        <Directory governance={governance} adviser={adviser} />
        <Retention governance={governance} />
        <TextField
          label="Reason for this change"
          maxLength={MAX_PLAN_RECORD_NOTE_CHARS}
          value={reason}
          onCommit={governance.setReason}
        />
        <div>
          <Button
            kind="main"
            isWorking={isBusy}
            disabled={reason.trim() === ''}
            onClick={governance.save}
          >
            Save governance settings
          </Button>
        </div>
        <RetentionRun governance={governance} />
      </div>
    </Card>
  );
}

interface PartProps {
  readonly governance: Governance;
}

function Directory({ governance, adviser }: PartProps & RecordGovernancePanelProps) {
  // `entered` is the identity being typed, not yet part of `directory`. It lives in the shared
  // object because the "Add identity" button hands over neither the id nor the name. `setEntered`
  // gets both fields each time, so a change to one must carry the other along.
  const { directory, entered, setEntered, isBusy } = governance;
  // Ties the input to its `datalist`. A generated id cannot clash with another element on the
  // page.
  const listId = useId();
  const [known, setKnown] = useState<readonly AdvisorIdentity[]>([]);
  // A refused read leaves the earlier suggestions in place. They are only a help with typing, so
  // no error is shown, and an id can still be entered by hand.
  const readKnown = async () => {
    const state = await adviser.getState();
    if (state.ok) setKnown(state.value.known);
  };
  // `readKnown` is a new function at each render. As a plain dependency of the effect it would
  // start a read after each render, and each successful read could cause the next render. The
  // effect event lets the effect run once, when the section appears.
  const open = useEffectEvent(readKnown);
  useEffect(() => {
    open();
  }, []);
  // Nobody knows account ids by heart, so the field offers those of this computer. Choosing one
  // also enters the adviser's name.
  const enterId = (accountId: string) => {
    // Compares without outer spaces and with the typed letters in lower case, so " AB-1 " finds a
    // known "ab-1". The known ids are compared as they stand.
    const chosen = known.find((one) => one.accountId === accountId.trim().toLowerCase());
    // The id is kept exactly as typed, because trimming here would change the text under the
    // cursor. Without a match the name stays as it was, so a name typed first is not lost while
    // the id is still incomplete.
    setEntered({ accountId, displayName: chosen?.displayName ?? entered.displayName });
  };
  return (
    <section className={styles['part']}>
      <h3>Advisor directory</h3>
      {directory.length === 0 ? (
        <p>No named advisors yet. The first capture seeds this list.</p>
      ) : (
        <ul className={styles['rows']}>
          {directory.map(({ accountId, displayName, active }) => (
            <li key={accountId}>
              <span>
                {displayName} <code>{accountId}</code> · {active ? 'Active' : 'Inactive'}
              </span>
              <Button small isWorking={isBusy} onClick={() => governance.toggleIdentity(accountId)}>
                {active ? 'Deactivate' : 'Reactivate'}
              </Button>
            </li>
          ))}
        </ul>
      )}
      <Fields>
        <FieldShell label="Account UUID">
          {(control) => (
            <input
              {...control}
              list={listId}
              autoComplete="off"
              spellCheck={false}
              value={entered.accountId}
              // Reads the known advisers again, because one may just have been added further up on
              // the page.
              onFocus={readKnown}
              onChange={({ target }) => enterId(target.value)}
            />
          )}
        </FieldShell>
        <TextField
          label="Display name"
          maxLength={MAX_ADVISOR_NAME_CHARS}
          value={entered.displayName}
          onCommit={(displayName) => setEntered({ ...entered, displayName })}
        />
      </Fields>
      <datalist id={listId}>
        {known
          .filter((one) => !directory.some(({ accountId }) => accountId === one.accountId))
          .map(({ accountId, displayName }) => (
            <option key={accountId} value={accountId}>
              {displayName}
            </option>
          ))}
      </datalist>
      <div>
        <Button onClick={governance.addIdentity}>Add identity</Button>
      </div>
    </section>
  );
}

function Retention({ governance }: PartProps) {
  const { mode, setMode, years, setYears } = governance;
  // Both radio buttons need the same `name` for the browser to treat them as one group, and a
  // generated one keeps them apart from other groups on the page.
  const name = useId();
  return (
    <fieldset className={styles['part']}>
      <legend>
        <h3>Superseded-content retention</h3>
      </legend>
      <label>
        <input
          type="radio"
          name={name}
          checked={mode === 'keep-forever'}
          onChange={() => setMode('keep-forever')}
        />{' '}
        Keep superseded content forever — no records become eligible for content removal
      </label>
      <div>
        <label>
          <input
            type="radio"
            name={name}
            checked={mode === 'review-after-years'}
            onChange={() => setMode('review-after-years')}
          />{' '}
          Review after
        </label>{' '}
        <YearsInput disabled={mode === 'keep-forever'} years={years} onCommit={setYears} /> years
        (1–50)
      </div>
    </fieldset>
  );
}

interface YearsInputProps {
  readonly disabled: boolean;
  readonly years: number;
  /**
   * Gets whole numbers within the retention limits only; empty or fractional text is not reported.
   */
  readonly onCommit: (years: number) => void;
}

/**
 * Keeps the text as typed until the field is left, so that the field can be empty before another
 * number is typed.
 */
function YearsInput({ disabled, years, onCommit }: YearsInputProps) {
  // The shown text is separate from `years`: `years` is the last accepted number, and the text may
  // differ from it while someone types.
  const { text, setText, setFocused } = useLocalText(String(years));
  return (
    <input
      type="number"
      aria-label="Years"
      className={styles['years']}
      min={MIN_RETENTION_YEARS}
      max={MAX_RETENTION_YEARS}
      disabled={disabled}
      value={text}
      onFocus={() => setFocused(true)}
      onChange={({ target }) => {
        // Stored before the checks below, so that text which is not accepted still shows as typed.
        setText(target.value);
        const entered = target.valueAsNumber;
        // An empty field gives NaN, which is not an integer, so clearing the field leaves the last
        // accepted number in force. The same holds for 2.5.
        if (!Number.isInteger(entered)) return;
        // Brings the number within the limits. With 1 and 50, as the label gives them, 0 is
        // committed as 1 and 75 as 50, while the field goes on showing what was typed.
        onCommit(Math.min(MAX_RETENTION_YEARS, Math.max(MIN_RETENTION_YEARS, entered)));
      }}
      onBlur={() => {
        setFocused(false);
        // Replaces the typed text with the accepted number: after 75 the field shows 50, and a
        // field left empty shows its former number again.
        setText(String(years));
      }}
    />
  );
}

/**
 * The list, the confirmation field and the remove button appear only when a preview has found
 * something, so content cannot be removed from here before the records concerned have been listed.
 * A preview that finds none looks the same as no preview. The typed word is compared without outer
 * spaces or regard to case, so " remove " also enables the button.
 */
function RetentionRun({ governance }: PartProps) {
  const { preview, isBusy, confirmation, setConfirmation } = governance;
  return (
    <section className={styles['part']}>
      <h3>Run retention</h3>
      <p>
        Preview lists superseded, withdrawn, and competitor-loss records old enough under the
        current policy. Applying replaces their plan and results with a tombstone. Type REMOVE to
        confirm. This is local evidence management, not WORM storage — older backups and exports
        still contain the earlier content.
      </p>
      <div>
        <Button isWorking={isBusy} onClick={governance.previewRetention}>
          Preview eligible records
        </Button>
      </div>
      {preview && preview.eligible.length > 0 && (
        <>
          <ul className={styles['rows']}>
            {preview.eligible.map(({ id, status, terminalAtIso }) => (
              <li key={id}>
                <span>
                  <code>{id}</code> · {status} · terminal {terminalAtIso}
                </span>
              </li>
            ))}
          </ul>
          <TextField
            label="Type REMOVE to confirm content removal"
            disabled={isBusy}
            value={confirmation}
            onCommit={setConfirmation}
          />
          <div>
            <Button
              kind="destructive"
              isWorking={isBusy}
              disabled={confirmation.trim().toUpperCase() !== 'REMOVE'}
              onClick={governance.removeContent}
            >
              Remove eligible content
            </Button>
          </div>
        </>
      )}
    </section>
  );
}
