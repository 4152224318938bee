/*
 * Wraps a textarea in the shared field shell, which supplies the attributes that tie it to its
 * label and note. The field keeps no text of its own.
 */
import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';

interface LongTextFieldProps {
  readonly label: string;
  readonly rows: number;
  /**
   * The parent has to store what onCommit reports and pass it back here, or React undoes the
   * typing.
   */
  readonly value: string;
  readonly disabled?: boolean;
  readonly maxLength?: number;
  readonly required?: boolean;
  /** Shown below the field. */
  readonly note?: string | null;
  /**
   * Called at each change of the text, not only when the field is left.
   */
  readonly onCommit: (value: string) => void;
  /**
   * Called on blur and without the text, so the parent uses what it last stored.
   */
  readonly onLeave?: () => void;
}

/** A field for a text of several lines. */
export function LongTextField({
  label,
  rows,
  value,
  disabled,
  maxLength,
  required,
  note = null,
  onCommit,
  onLeave,
}: LongTextFieldProps) {
  return (
    <FieldShell label={label} note={note} wide>
      {(control) => (
        <textarea
          {...control}
          rows={rows}
          disabled={disabled}
          maxLength={maxLength}
          required={required}
          value={value}
          onChange={({ target }) => onCommit(target.value)}
          onBlur={onLeave}
        />
      )}
    </FieldShell>
  );
}
