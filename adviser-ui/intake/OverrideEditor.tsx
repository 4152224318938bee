import { useState } from 'react';
import type { IntakeCandidate } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import styles from './CandidateTable.module.css';

interface OverrideEditorProps {
  readonly candidate: IntakeCandidate;
  readonly onApply: (text: string) => void;
  readonly onCancel: () => void;
}

/** A field for the value that replaces the proposed one. */
export function OverrideEditor({ candidate, onApply, onCancel }: OverrideEditorProps) {
  const [text, setText] = useState(() => seedOf(candidate));
  const { label, normalizedValue: value } = candidate;
  const field = {
    autoComplete: 'off',
    spellCheck: false,
    'aria-label': `Override for ${label}`,
    value: text,
  };
  return (
    <form
      className={styles['editor']}
      onSubmit={(event) => {
        event.preventDefault();
        onApply(text);
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        // Escape only closes the editor. Otherwise `Workbench` would also move the focus out of the
        // card.
        event.preventDefault();
        onCancel();
      }}
    >
      {typeof value === 'object' && value !== null ? (
        <textarea
          {...field}
          ref={goToStart}
          rows={12}
          onChange={({ target }) => setText(target.value)}
        />
      ) : (
        <input
          {...field}
          ref={selectText}
          type="text"
          onChange={({ target }) => setText(target.value)}
        />
      )}
      <Button small type="submit">
        Apply
      </Button>
      <Button small kind="quiet" onClick={onCancel}>
        Cancel
      </Button>
    </form>
  );
}

/** The text to start from. A record is edited as JSON, with a line for each field. */
function seedOf({ normalizedValue: value, decision }: IntakeCandidate): string {
  if (decision.overrideValue !== undefined) return decision.overrideValue;
  return typeof value === 'string' ? value : JSON.stringify(value, null, 2);
}

const selectText = (field: HTMLInputElement | null) => field?.select();

/** Selects nothing, because people change parts of a record and do not type it anew. */
function goToStart(field: HTMLTextAreaElement | null): void {
  field?.focus();
  field?.setSelectionRange(0, 0);
}
