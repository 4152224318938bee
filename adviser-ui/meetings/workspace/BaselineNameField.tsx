/*
 * A controlled text input for a name: the caller holds the value and gets each edit as a plain
 * string. Its length is limited here, but a blank name passes, so the dialogs check for that
 * themselves.
 */
import type { Ref } from 'react';
import { MAX_BASELINE_NAME_CHARS } from '#archive-parser/records/recordLimits.ts';
import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';

interface BaselineNameFieldProps {
  readonly label: string;
  readonly value: string;
  readonly onChange: (name: string) => void;
  readonly ref?: Ref<HTMLInputElement>;
}

/** The name of a new baseline, or of a plan that is made from one. */
export function BaselineNameField({ label, value, onChange, ref }: BaselineNameFieldProps) {
  return (
    <FieldShell label={label}>
      {(control) => (
        <input
          {...control}
          ref={ref}
          type="text"
          autoComplete="off"
          maxLength={MAX_BASELINE_NAME_CHARS}
          value={value}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
    </FieldShell>
  );
}
