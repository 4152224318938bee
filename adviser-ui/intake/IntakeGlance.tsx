import { Link } from 'react-router';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { PickList } from '#planner-ui/kit/PickList.tsx';
import { PickName } from '#planner-ui/kit/PickName.tsx';
import { Pane } from '#planner-ui/kit/Workbench.tsx';
import { momentText } from '../backups/backupTexts.ts';
import { clientAddress } from '../library/clientAddress.ts';
import styles from './IntakeReview.module.css';
import { IntakeStatusChoice } from './IntakeStatusChoice.tsx';
import { type GlanceEntry, glanceHeadings, isPending } from './intakeGlance.ts';
import { SOURCE_LABELS } from './intakeTexts.ts';
import type { OpenIntake } from './useIntakeSession.ts';

interface IntakeGlanceProps {
  readonly session: IntakeSession;
  readonly intake: OpenIntake;
  readonly clientName: string;
  readonly entries: readonly GlanceEntry[];
  readonly openKey: string | null;
  readonly onOpen: (key: string) => void;
  /** Moves the focus to the place where the open entry is decided or read. */
  readonly onEnter: (key: string) => void;
}

/**
 * An overview of an intake's entries in groups, such as those that need a check and those that were
 * left out.
 */
export function IntakeGlance(props: IntakeGlanceProps) {
  const { session, intake, clientName, entries, openKey, onOpen, onEnter } = props;
  const { candidates, refresh } = session;
  const headings = glanceHeadings(entries, session);
  const decided = candidates.length - candidates.filter(isPending).length;
  return (
    <Pane
      label="At a glance"
      head={
        <div className={styles['heading']}>
          <Link to="/intake">Client intake</Link>
          <h1>
            <Link to={clientAddress(session.clientId)}>{clientName}</Link>
          </h1>
          <p>{sourceText(session)}</p>
          <IntakeStatusChoice session={session} onChoose={(status) => intake.update({ status })} />
        </div>
      }
      foot={
        <>
          <span>{candidates.length > 0 && `${decided} of ${candidates.length} decided`}</span>
          <span>{refresh ? `Renews “${refresh.targetPlanName}”` : 'For a new plan'}</span>
        </>
      }
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the element only handles Enter for the list in it */}
      <div
        className={styles['glance']}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || openKey === null) return;
          event.preventDefault();
          onEnter(openKey);
        }}
      >
        <PickList
          label="What the intake holds"
          items={entries}
          itemKey={({ key }) => key}
          openKey={openKey}
          onOpen={({ key }) => onOpen(key)}
          groupOf={({ group }) => headings[group]}
        >
          {({ name, state, isSettled }) => (
            <PickName state={state} look={isSettled ? 'settled' : undefined}>
              {name}
            </PickName>
          )}
        </PickList>
      </div>
    </Pane>
  );
}

function sourceText({ sourceType, sourceName, receivedAtIso }: IntakeSession): string {
  const source = SOURCE_LABELS[sourceType];
  const moment = momentText(receivedAtIso);
  return sourceType === 'guided-1040'
    ? `${source}, typed in ${moment}`
    : `${source}, ${sourceName}, received ${moment}`;
}
