import { type FieldProps, FieldShell } from './FieldShell.tsx';

interface TextFieldProps extends FieldProps {
  readonly value: string;
  /** Takes the text as typed, on each change. */
  readonly onCommit: (value: string) => void;
}

export function TextField({ value, onCommit, ...field }: TextFieldProps) {
  return (
    <FieldShell {...field}>
      {(control) => (
        <input
          {...control}
          type="text"
          value={value}
          onChange={(event) => onCommit(event.target.value)}
        />
      )}
    </FieldShell>
  );
}
