import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';

interface LongTextFieldProps {
  readonly label: string;
  readonly rows: number;
  readonly value: string;
  readonly disabled?: boolean;
  readonly onCommit: (value: string) => void;
}

/** For a text of several lines. */
export function LongTextField({ label, rows, value, disabled, onCommit }: LongTextFieldProps) {
  return (
    <FieldShell label={label} wide>
      {(control) => (
        <textarea
          {...control}
          rows={rows}
          disabled={disabled}
          value={value}
          onChange={({ target }) => onCommit(target.value)}
        />
      )}
    </FieldShell>
  );
}
