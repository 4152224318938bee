import { useState } from 'react';
import type { IntakeCandidate } from '#archive-parser/records/intake/intakeSessionBody.ts';
import styles from './CandidateTable.module.css';
import { displayText, selectedRefreshValue, structuredSummary } from './candidateValues.ts';

/** The proposed value, and the override that replaces it, if there is one. */
export function CandidateValue({ candidate }: { readonly candidate: IntakeCandidate }) {
  const { target, normalizedValue: value, refresh, firmDefault, decision } = candidate;
  const isOverridden = decision.state === 'overridden';
  return (
    <>
      {refresh ? (
        <strong>
          {selectedRefreshValue(candidate)}{' '}
          <span title="Mapped proposal">→ {displayText(refresh.proposedValue, target)}</span>
        </strong>
      ) : typeof value === 'object' && value !== null ? (
        <StructuredValue value={value} />
      ) : (
        <strong>{displayText(value, target)}</strong>
      )}
      {firmDefault && !isOverridden && (
        <small title="Your firm's declared value">firm: {firmDefault.value || '(empty)'}</small>
      )}
      {isOverridden && (
        <strong title="Override to apply"> → {decision.overrideValue || '(empty)'}</strong>
      )}
    </>
  );
}

function StructuredValue({ value }: { readonly value: object }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <details onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>{structuredSummary(value)}</summary>
      {isOpen && <pre className={styles['json']}>{JSON.stringify(value, null, 2)}</pre>}
    </details>
  );
}
