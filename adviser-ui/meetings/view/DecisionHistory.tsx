import type { DecisionHistoryEntry } from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import styles from './DecisionPanel.module.css';
import { meetingDecisionStatusLabel } from './decisionTexts.ts';

interface DecisionHistoryProps {
  readonly history: readonly DecisionHistoryEntry[];
}

/** The history of a decision, oldest entry first and without private annotations. */
export function DecisionHistory({ history }: DecisionHistoryProps) {
  return (
    <Fold title={`Decision history (${history.length})`}>
      <ol className={styles['history']}>
        {history.map((entry, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: new entries are only added at the end
          <li key={index}>
            <HistoryEntry entry={entry} />
            {entry.actor !== null && ` by ${entry.actor}`} · {formatUpdated(entry.atIso)}
          </li>
        ))}
      </ol>
    </Fold>
  );
}

function HistoryEntry({ entry }: { readonly entry: DecisionHistoryEntry }) {
  if (entry.kind === 'promoted') {
    return (
      <>
        Promoted to baseline <code>{entry.promotedBaselineId}</code>
      </>
    );
  }
  const { status, rationale, nextAction } = entry;
  return (
    <>
      <strong>{meetingDecisionStatusLabel(status)}</strong>
      {rationale !== '' && <p>Rationale: {rationale}</p>}
      {nextAction !== '' && <p>Next action: {nextAction}</p>}
    </>
  );
}
