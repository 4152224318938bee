import { FieldShell } from '../kit/FieldShell.tsx';
import { helpTipOf, type PlanFieldProps } from './fieldHelp.tsx';
import { useFieldIssue } from './planContext.ts';

interface DateFieldProps extends PlanFieldProps {
  /** As YYYY-MM-DD, or empty. */
  readonly value: string;
  readonly disabled?: boolean;
  readonly onCommit: (value: string) => void;
}

export function DateField({ value, disabled, onCommit, ...field }: DateFieldProps) {
  const issue = useFieldIssue(field.path);
  return (
    <FieldShell {...field} tip={helpTipOf(field)} error={issue?.advice ?? null}>
      {(control) => (
        <input
          {...control}
          type="date"
          min="1900-01-01"
          max="9999-12-31"
          value={capIsoDateYear(value)}
          disabled={disabled}
          onChange={(event) => onCommit(capIsoDateYear(event.target.value))}
        />
      )}
    </FieldShell>
  );
}

/** Whoever types on after the year gives it five digits. The last four are meant. */
export function capIsoDateYear(date: string): string {
  return date.replace(/^\d+(\d{4}-\d{2}-\d{2})$/, '$1');
}
