import { FieldShell } from '../kit/FieldShell.tsx';
import { type PlanFieldProps, useShellProps } from './fieldHelp.tsx';
import { useLocalText } from './useLocalText.ts';

interface TextFieldProps extends PlanFieldProps {
  readonly value: string;
  readonly disabled?: boolean;
  readonly maxLength?: number;
  readonly placeholder?: string;
  /** Takes the text as typed, on each change. */
  readonly onCommit: (value: string) => void;
}

export function TextField(props: TextFieldProps) {
  const { value, onCommit, disabled, maxLength, placeholder, ...field } = props;
  // The plan may replace an emptied name at once. The field keeps the text as typed, so that the
  // replacement is not in the way of a new name.
  const { text, setText, setFocused } = useLocalText(value);
  return (
    <FieldShell {...useShellProps(field)}>
      {(control) => (
        <input
          {...control}
          type="text"
          value={text}
          disabled={disabled}
          maxLength={maxLength}
          placeholder={placeholder}
          onFocus={() => setFocused(true)}
          onChange={({ target }) => {
            setText(target.value);
            onCommit(target.value);
          }}
          onBlur={() => {
            setFocused(false);
            setText(value);
          }}
        />
      )}
    </FieldShell>
  );
}
