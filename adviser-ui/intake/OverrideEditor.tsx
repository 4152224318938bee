import { useLayoutEffect, useRef, useState } from 'react';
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
  const field = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => field.current?.select(), []);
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
      <input
        ref={field}
        type="text"
        autoComplete="off"
        spellCheck={false}
        aria-label={`Override for ${candidate.label}`}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <Button small type="submit">
        Apply
      </Button>
      <Button small kind="quiet" onClick={onCancel}>
        Cancel
      </Button>
    </form>
  );
}

/** The text to start from. A record is edited as JSON. */
function seedOf({ normalizedValue: value }: IntakeCandidate): string {
  return typeof value === 'string' ? value : JSON.stringify(value);
}
