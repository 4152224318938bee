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
  /** An open one shows all of its text. */
  readonly isOpen: boolean;
  readonly onOpen: () => void;
}

export function CandidateRow({ candidate, intake, isReadOnly, isOpen, onOpen }: CandidateRowProps) {
  const { label, detail, locator, confidence, firmDefault, refresh } = candidate;
  return (
    <tr
      id={candidateKey(candidate)}
      data-open={isOpen}
      onClick={({ target }) => {
        // Rows would move away under a hand that decides one after another.
        if (target instanceof Element && !target.closest('[data-decision]')) onOpen();
      }}
      onFocus={({ target }) => {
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
              {/* A line may end after each dot. */}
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

/** Which amount of the saved plan the new one takes the place of. */
function RefreshTarget({ candidate: { id, label, refresh }, intake, isReadOnly }: PartProps) {
  const options = (refresh?.targetOptions ?? []).map(({ path }) => ({
    value: path,
    label: `${nameOfTarget(path)}, ${path}`,
  }));
  const chosen = refresh?.selectedTargetPath;
  return (
    <>
      <FilterSelect
        label={`Target for ${label}`}
        disabled={isReadOnly}
        options={[{ value: '', label: 'Choose a matching field' }, ...options]}
        value={chosen ?? ''}
        onCommit={(path) => {
          // A disabled choice would lose the focus each time.
          if (!intake.isChanging) intake.setRefreshTarget(id, path || undefined);
        }}
      />
      {/* The choice has no room for all of it. */}
      {chosen !== undefined && <small>{nameOfTarget(chosen)}</small>}
    </>
  );
}

function Decision({ candidate, intake, isReadOnly }: PartProps) {
  const { id, label, decision, firmDefault, refresh } = candidate;
  const [isOverriding, setOverriding] = useState(false);
  const cell = useRef<HTMLDivElement>(null);
  const isPending = decision.state === 'pending';
  const decide = (verdict: IntakeDecision) => intake.decide(id, verdict);
  const closeEditor = () => {
    flushSync(() => setOverriding(false));
    goIntoRow(cell.current);
  };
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
    // The button goes with the decision.
    goIntoRow(currentTarget.closest('tr'));
    decide({ state: 'pending' });
  };
  const hasTarget =
    !refresh || refresh.targetOptions.some(({ path }) => path === refresh.selectedTargetPath);

  let verbs: ReactNode;
  if (firmDefault) {
    // A rejection would put the empty plan's value over the client's own answer.
    const apply = () => decide({ state: 'overridden', overrideValue: firmDefault.value });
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
