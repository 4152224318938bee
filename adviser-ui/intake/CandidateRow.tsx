/*
 * Renders one proposed value of an intake as a table row: what it is, where it goes, its source,
 * its confidence, the value and the decision on it. The row holds no decision itself;
 * `RefreshTarget` and `Decision` send each choice to `intake`, and the result comes back through
 * `candidate`. The only local state is whether the override editor is open. Much of the code keeps
 * the keyboard focus inside the row when the buttons that had it disappear.
 */
import { Fragment, type MouseEvent, type ReactNode, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { IntakeCandidate } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { describeSourceLocator } from '#engine/imports/importProvenance.ts';
import type { IntakeDecision } from '#engine/imports/importReview.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { FilterSelect } from '#planner-ui/kit/FilterSelect.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import styles from './CandidateTable.module.css';
import { CandidateValue } from './CandidateValue.tsx';
import { nameOfTarget } from './candidateValues.ts';
import { candidateKey, needsAnEye } from './intakeGlance.ts';
import { CONFIDENCE_LABELS, decisionLabel } from './intakeTexts.ts';
import { OverrideEditor } from './OverrideEditor.tsx';
import { goIntoRow } from './rowVerbs.ts';
import type { OpenIntake } from './useIntakeSession.ts';

interface CandidateRowProps {
  readonly candidate: IntakeCandidate;
  readonly intake: OpenIntake;
  readonly isReadOnly: boolean;
  /** Whether the row shows all of its text instead of two lines. */
  readonly isOpen: boolean;
  /**
   * Called on each click or keyboard focus that should open the row, also if it is open already.
   */
  readonly onOpen: () => void;
}

export function CandidateRow({ candidate, intake, isReadOnly, isOpen, onOpen }: CandidateRowProps) {
  const { label, detail, locator, confidence, firmDefault, refresh } = candidate;
  // The target path is split after its dots, and each part keeps its dot: `a.b.c` becomes `a.`,
  // `b.` and `c`, so a narrow column can wrap it without changing the text.
  return (
    <tr
      id={candidateKey(candidate)}
      data-open={isOpen}
      onClick={({ target }) => {
        // Clicks on a decision do not open the row, because the rows below would move away from the
        // pointer while the user decides one after another.
        if (target instanceof Element && !target.closest('[data-decision]')) onOpen();
      }}
      onFocus={({ target }) => {
        // React's focus event bubbles, so this also sees focus on the controls inside the row.
        // Moving through them with the keyboard opens the row, while a mouse click on a button
        // normally does not match `:focus-visible` and leaves the row as it is.
        if (target.matches(':focus-visible')) onOpen();
      }}
    >
      <th scope="row">
        {label}
        {firmDefault && (
          <span title="Proposed by a firm intake template, not supplied by this client's source. The draft plan is unchanged until you apply it.">
            <StatusPill tone="accent">Firm default</StatusPill>
          </span>
        )}
        <p>{detail}</p>
      </th>
      <td>
        {refresh ? (
          <RefreshTarget candidate={candidate} intake={intake} isReadOnly={isReadOnly} />
        ) : (
          <>
            {nameOfTarget(candidate.target, candidate.normalizedValue)}
            <small>
              {/* Allows a line break after each dot. */}
              {candidate.target.split(/(?<=\.)/).map((part) => (
                <Fragment key={part}>
                  {part}
                  <wbr />
                </Fragment>
              ))}
            </small>
          </>
        )}
      </td>
      <td>
        <p>{describeSourceLocator(locator)}</p>
      </td>
      <td>
        {needsAnEye({ confidence }) ? (
          <StatusPill tone="warn">{CONFIDENCE_LABELS[confidence]}</StatusPill>
        ) : (
          CONFIDENCE_LABELS[confidence]
        )}
      </td>
      <td>
        <CandidateValue candidate={candidate} />
      </td>
      <td data-decision>
        <Decision candidate={candidate} intake={intake} isReadOnly={isReadOnly} />
      </td>
    </tr>
  );
}

type PartProps = Pick<CandidateRowProps, 'candidate' | 'intake' | 'isReadOnly'>;

/** Chooses the amount in the saved plan that the new amount replaces. */
function RefreshTarget({ candidate: { id, label, refresh }, intake, isReadOnly }: PartProps) {
  // The path is part of the label, so that two fields with the same name can be told apart.
  const options = (refresh?.targetOptions ?? []).map(({ path }) => ({
    value: path,
    label: `${nameOfTarget(path)}, ${path}`,
  }));
  // Undefined means that nothing is chosen yet. The select shows that as the empty value, and
  // choosing the empty option passes undefined back, which clears the target.
  const chosen = refresh?.selectedTargetPath;
  return (
    <>
      <FilterSelect
        label={`Target for ${label}`}
        disabled={isReadOnly}
        options={[{ value: '', label: 'Choose a matching field' }, ...options]}
        value={chosen ?? ''}
        onCommit={(path) => {
          // Ignores the choice during a change instead of disabling the select, which would lose
          // the keyboard focus.
          if (!intake.isChanging) intake.setRefreshTarget(id, path || undefined);
        }}
      />
      {/* Repeats the chosen name, because the select may be too narrow for it. */}
      {chosen !== undefined && <small>{nameOfTarget(chosen)}</small>}
    </>
  );
}

/**
 * Shows the state of the decision and, below it, either the buttons for deciding or the override
 * editor.
 */
function Decision({ candidate, intake, isReadOnly }: PartProps) {
  const { id, label, decision, firmDefault, refresh } = candidate;
  const [isOverriding, setOverriding] = useState(false);
  const cell = useRef<HTMLDivElement>(null);
  const isPending = decision.state === 'pending';
  const decide = (verdict: IntakeDecision) => intake.decide(id, verdict);
  const closeEditor = () => {
    // Renders at once, because `goIntoRow` runs on the next line and the buttons must be back in
    // the document by then. With a normal state update, the editor would still be there.
    flushSync(() => setOverriding(false));
    goIntoRow(cell.current);
  };
  // The visible text repeats in every row, so the accessible name adds the label of the candidate.
  // The first button stands out only while the decision is pending; afterwards all of them are
  // quiet, but they stay usable for changing the decision.
  const verb = (text: string, onClick: () => void, isFirst = false, isPossible = true) => (
    <Button
      small
      kind={isFirst && isPending ? 'plain' : 'quiet'}
      aria-label={`${text} ${label}`}
      disabled={isReadOnly || !isPossible}
      onClick={onClick}
    >
      {text}
    </Button>
  );
  const reset = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    // The reset button disappears together with the decision, so the focus moves on first.
    goIntoRow(currentTarget.closest('tr'));
    decide({ state: 'pending' });
  };
  // A refresh needs a chosen target that is still among the options. Without one, Accept and
  // Override are disabled, but Reject stays possible because it needs no place for the value.
  // Candidates outside a refresh always pass.
  const hasTarget =
    !refresh || refresh.targetOptions.some(({ path }) => path === refresh.selectedTargetPath);

  let verbs: ReactNode;
  if (firmDefault) {
    // Firm defaults cannot be rejected, because that would replace the client's own answer with the
    // empty plan's value.
    const apply = () => decide({ state: 'overridden', overrideValue: firmDefault.value });
    // Applying a firm default is stored as an override with the firm's value, and leaving it as an
    // acceptance.
    verbs = (
      <>
        {verb('Apply firm default', apply, true)}
        {verb('Leave as-is', () => decide({ state: 'accepted' }))}
      </>
    );
  } else {
    verbs = (
      <>
        {verb('Accept', () => decide({ state: 'accepted' }), true, hasTarget)}
        {verb('Override', () => setOverriding(true), false, hasTarget)}
        {verb('Reject', () => decide({ state: 'rejected' }))}
      </>
    );
  }
  // Reset is not offered for firm defaults, where the two buttons remain for switching. If the
  // intake becomes read-only while the editor is open, the disabled buttons replace the editor.
  return (
    <div ref={cell} className={styles['decision']}>
      <div className={styles['state']} data-pending={isPending}>
        {decisionLabel(candidate)}
        {!isPending && !firmDefault && !isReadOnly && (
          <Button kind="quiet" small aria-label={`Reset ${label}`} onClick={reset}>
            Reset
          </Button>
        )}
      </div>
      {isOverriding && !isReadOnly ? (
        <OverrideEditor
          candidate={candidate}
          onApply={(overrideValue) => {
            // Closes the editor first, so that the focus is already back in the row when the
            // decision changes.
            closeEditor();
            decide({ state: 'overridden', overrideValue });
          }}
          onCancel={closeEditor}
        />
      ) : (
        <div className={styles['verbs']} data-verbs>
          {verbs}
        </div>
      )}
    </div>
  );
}
