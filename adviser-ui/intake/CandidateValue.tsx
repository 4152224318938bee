import { useState } from 'react';
import type { IntakeCandidate } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import styles from './CandidateTable.module.css';
import { displayText, selectedRefreshValue, structuredSummary } from './candidateValues.ts';

/** The proposed value, and the override that replaces it, if there is one. */
export function CandidateValue({ candidate }: { readonly candidate: IntakeCandidate }) {
  const { target, normalizedValue: value, refresh, firmDefault, decision } = candidate;
  const isOverridden = decision.state === 'overridden';
  const isRecord = typeof value === 'object' && value !== null;
  /** The override of a whole record, if its text is valid JSON. */
  const ownRecord = isRecord ? parseJson(decision.overrideValue ?? '') : null;
  return (
    <>
      {refresh ? (
        <strong>
          {selectedRefreshValue(candidate)}{' '}
          <span title="Mapped proposal">→ {displayText(refresh.proposedValue, target)}</span>
        </strong>
      ) : isRecord ? (
        <StructuredValue value={value} />
      ) : (
        <strong>{displayText(value, target)}</strong>
      )}
      {firmDefault && !isOverridden && (
        <small title="Your firm's declared value">firm: {firmDefault.value || '(empty)'}</small>
      )}
      {typeof ownRecord === 'object' && ownRecord !== null ? (
        <div title="Override to apply">
          <StructuredValue value={ownRecord} mark="→ " />
        </div>
      ) : (
        isOverridden && (
          <strong title="Override to apply"> → {decision.overrideValue || '(empty)'}</strong>
        )
      )}
    </>
  );
}

interface StructuredValueProps {
  readonly value: object;
  /** Text in front of the summary, such as an arrow. */
  readonly mark?: string;
}

function StructuredValue({ value, mark }: StructuredValueProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <details onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>
        {mark}
        {structuredSummary(value)}
      </summary>
      {isOpen && <pre className={styles['json']}>{JSON.stringify(value, null, 2)}</pre>}
    </details>
  );
}
