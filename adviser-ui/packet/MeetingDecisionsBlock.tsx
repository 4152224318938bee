import type {
  MeetingDecisionStatus,
  MeetingDecisionSummary,
} from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import { StatusPill, type Tone } from '#planner-ui/kit/StatusPill.tsx';
import { ReportSection } from '#planner-ui/reports/ReportBlock.tsx';
import { DecisionHistory } from '../meetings/view/DecisionHistory.tsx';
import { meetingDecisionStatusLabel } from '../meetings/view/decisionTexts.ts';
import styles from './MeetingDecisionsBlock.module.css';

interface MeetingDecisionsBlockProps {
  readonly decisions: readonly MeetingDecisionSummary[];
}

/**
 * What was decided about the plan, with the adviser's private notes: for the firm's records alone.
 */
export function MeetingDecisionsBlock({ decisions }: MeetingDecisionsBlockProps) {
  return (
    <ReportSection title="Meeting decisions" flows>
      <p className="report-note">
        {decisions.length === 0
          ? 'No decision has been recorded about this plan.'
          : 'With private notes. Not for the client.'}
      </p>
      {decisions.map((decision) => (
        <Decision key={decision.id} decision={decision} />
      ))}
    </ReportSection>
  );
}

const TONES: Readonly<Record<MeetingDecisionStatus, Tone>> = {
  proposed: 'muted',
  accepted: 'good',
  rejected: 'bad',
};

function Decision({ decision }: { readonly decision: MeetingDecisionSummary }) {
  const { scenarioLabel, status, rationale, nextAction, advisorAnnotation } = decision;
  return (
    <article className={styles['decision']}>
      <header>
        <h3>{scenarioLabel}</h3>
        <StatusPill tone={TONES[status]}>{meetingDecisionStatusLabel(status)}</StatusPill>
      </header>
      <dl>
        <div>
          <dt>Rationale</dt>
          <dd>{rationale || '—'}</dd>
        </div>
        <div>
          <dt>Next action</dt>
          <dd>{nextAction || '—'}</dd>
        </div>
        {advisorAnnotation !== '' && (
          <div className={styles['private']}>
            <dt>Private annotation</dt>
            <dd>{advisorAnnotation}</dd>
          </div>
        )}
      </dl>
      <DecisionHistory history={decision.history} />
      <p className={styles['provenance']}>{provenanceText(decision)}</p>
    </article>
  );
}

function provenanceText(decision: MeetingDecisionSummary): string {
  const { actor, revision, updatedAtIso, provenance, promotedBaselineId } = decision;
  const by = actor === null ? '' : ` by ${actor}`;
  return [
    `Revision ${revision}${by}, ${formatUpdated(updatedAtIso)}.`,
    ...(promotedBaselineId === undefined
      ? []
      : [`Promoted to locked baseline ${promotedBaselineId}.`]),
    ...(provenance === 'imported_unverified'
      ? ['It came from an editable plaintext backup, and nobody has reaffirmed it.']
      : []),
  ].join(' ');
}
