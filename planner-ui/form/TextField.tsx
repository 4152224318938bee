import { FieldShell } from '../kit/FieldShell.tsx';
import { helpTipOf, type PlanFieldProps, useFieldLabel } from './fieldHelp.tsx';
import { useFieldIssue } from './planContext.ts';
import { useLocalText } from './useLocalText.ts';

interface TextFieldProps extends PlanFieldProps {
  readonly value: string;
  readonly disabled?: boolean;
  readonly maxLength?: number;
  readonly placeholder?: string;
  readonly autoComplete?: string;
  /** Takes the text as typed, on each change. */
  readonly onCommit: (value: string) => void;
}

export function TextField(props: TextFieldProps) {
  const { value, onCommit, disabled, maxLength, placeholder, ...field } = props;
  const issue = useFieldIssue(field.path);
  // An emptied name may be replaced in the plan at once. Whoever types another must not find it in the way.
  const { text, setText, setFocused } = useLocalText(value);
  return (
    <FieldShell
      {...field}
      label={useFieldLabel(field)}
      tip={helpTipOf(field)}
      error={issue?.advice ?? null}
    >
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
