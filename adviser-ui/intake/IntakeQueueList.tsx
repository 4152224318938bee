import { type ReactNode, useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import type { FirmIntakeTemplate } from '#archive-parser/records/firm/intakeTemplateRules.ts';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { Toned } from '#planner-ui/kit/Toned.tsx';
import { type GridColumn, RowsGrid } from '../monitoring/RowsGrid.tsx';
import { shortDay } from '../monitoring/shortDay.ts';
import { blankRequiredCount, firmChecklistRows } from './firmTemplateChecklist.ts';
import styles from './IntakeQueue.module.css';
import { SOURCE_LABELS, STATUS_LABELS } from './intakeTexts.ts';

interface IntakeQueueListProps {
  readonly sessions: readonly IntakeSession[];
  readonly nameOf: (clientId: string) => string;
  readonly badgeOf: (session: IntakeSession) => ReactNode;
  readonly templates: readonly FirmIntakeTemplate[];
  /** `list` is the element that gets the focus once the session's row is gone. */
  readonly onDelete: (session: IntakeSession, list: HTMLElement | null) => void;
}

export function IntakeQueueList(props: IntakeQueueListProps) {
  const { sessions, nameOf, badgeOf, templates, onDelete } = props;
  const navigate = useNavigate();
  const [marked, setMarked] = useState<string | null>(null);
  // Intakes that are still to be decided come first.
  const rows = useMemo(
    () => [...sessions.filter(isToDecide), ...sessions.filter((one) => !isToDecide(one))],
    [sessions],
  );
  const columns: readonly GridColumn<IntakeSession>[] = [
    {
      key: 'client',
      head: 'Client',
      cell: (session) => (
        <>
          <strong>{nameOf(session.clientId)}</strong>
          {badgeOf(session)}
        </>
      ),
    },
    {
      key: 'source',
      head: 'Source',
      width: 196,
      cell: ({ sourceType, sourceName, corrupted }) =>
        corrupted ? (
          'This intake cannot be read'
        ) : (
          <>
            {SOURCE_LABELS[sourceType]}
            <small className={styles['small']}>{sourceName}</small>
          </>
        ),
    },
    {
      key: 'template',
      head: 'Template',
      width: 120,
      cell: (session) => (
        <>
          {session.templateName ?? '—'}
          <MissingAnswers session={session} templates={templates} />
        </>
      ),
    },
    {
      key: 'received',
      head: 'Received',
      width: 68,
      cell: ({ receivedAtIso }) => shortDay(receivedAtIso),
    },
    { key: 'status', head: 'Status', width: 92, cell: statusOf },
    {
      key: 'delete',
      head: '',
      width: 68,
      cell: (session) => (
        <Button
          kind="quiet"
          small
          aria-label={`Delete the intake of ${nameOf(session.clientId)}`}
          onClick={(event) => {
            // Otherwise the click would also open the row's review.
            event.stopPropagation();
            onDelete(session, event.currentTarget.closest<HTMLElement>('[role="grid"]'));
          }}
        >
          Delete
        </Button>
      ),
    },
  ];
  return (
    <RowsGrid
      label="Intakes"
      columns={columns}
      rows={rows}
      rowKey={({ id }) => id}
      rowHeight={42}
      openKey={marked}
      onOpen={({ id }) => setMarked(id)}
      onEnter={({ id }) => navigate(`/intake/${id}`)}
      isQuiet={isClosed}
    />
  );
}

/**
 * Whether an intake is not closed yet. False for unreadable intakes, although their status is
 * `open`.
 */
export const isToDecide = ({ status, corrupted }: IntakeSession): boolean =>
  !corrupted && status !== 'closed';

const isClosed = ({ status }: IntakeSession) => status === 'closed';

function statusOf({ status, corrupted }: IntakeSession) {
  if (corrupted) return <StatusPill tone="bad">Unreadable</StatusPill>;
  const label = STATUS_LABELS[status];
  return status === 'follow-up' ? <StatusPill tone="warn">{label}</StatusPill> : label;
}

interface MissingAnswersProps {
  readonly session: IntakeSession;
  readonly templates: readonly FirmIntakeTemplate[];
}

/**
 * How many required answers an intake lacks. This is a component of its own, so that answers are
 * counted only for the rows that are drawn: each count parses the whole draft.
 */
function MissingAnswers({ session, templates }: MissingAnswersProps) {
  const count = useMemo(() => missingAnswers(session, templates), [session, templates]);
  return (
    count > 0 && (
      <small className={styles['small']}>
        <Toned tone="warn">{countOf(count, 'answer')} missing</Toned>
      </small>
    )
  );
}

function missingAnswers(
  { templateId, candidates, draftPlanJson }: IntakeSession,
  templates: readonly FirmIntakeTemplate[],
): number {
  const template = templates.find(({ id }) => id === templateId);
  const draft = template && parseJson(draftPlanJson);
  if (!template || draft === undefined) return 0;
  return blankRequiredCount(firmChecklistRows(template, candidates, draft));
}
