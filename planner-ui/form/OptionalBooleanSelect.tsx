import type { PlanFieldProps } from './fieldHelp.tsx';
import { SelectField } from './SelectField.tsx';

interface OptionalBooleanSelectProps extends PlanFieldProps {
  /** Undefined if the answer is unknown. */
  readonly value: boolean | undefined;
  readonly onCommit: (value: boolean | undefined) => void;
}

export function OptionalBooleanSelect({ value, onCommit, ...field }: OptionalBooleanSelectProps) {
  return (
    <SelectField
      {...field}
      options={ANSWERS}
      value={value === undefined ? '' : `${value}`}
      onCommit={(answer) => onCommit(answer === '' ? undefined : answer === 'true')}
    />
  );
}

const ANSWERS = [
  { value: '', label: 'Unknown' },
  { value: 'true', label: 'Yes' },
  { value: 'false', label: 'No' },
] as const;
