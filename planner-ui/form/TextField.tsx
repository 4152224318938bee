import { FieldShell } from '../kit/FieldShell.tsx';
import { helpTipOf, type PlanFieldProps } from './fieldHelp.tsx';
import { useFieldIssue } from './planContext.ts';

interface TextFieldProps extends PlanFieldProps {
  readonly value: string;
  readonly disabled?: boolean;
  readonly maxLength?: number;
  readonly autoComplete?: string;
  /** Takes the text as typed, on each change. */
  readonly onCommit: (value: string) => void;
}

export function TextField(props: TextFieldProps) {
  const { value, onCommit, disabled, maxLength, ...field } = props;
  const issue = useFieldIssue(field.path);
  return (
    <FieldShell {...field} tip={helpTipOf(field)} error={issue?.advice ?? null}>
      {(control) => (
        <input
          {...control}
          type="text"
          value={value}
          disabled={disabled}
          maxLength={maxLength}
          onChange={(event) => onCommit(event.target.value)}
        />
      )}
    </FieldShell>
  );
}
