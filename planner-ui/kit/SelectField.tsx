import { type FieldProps, FieldShell } from './FieldShell.tsx';
import type { Option } from './option.ts';

interface SelectFieldProps<Value extends string> extends FieldProps {
  readonly options: readonly Option<Value>[];
  /** Stands in the field while the value is empty; it cannot be chosen. */
  readonly placeholder?: string;
  readonly disabled?: boolean;
  readonly value: Value | '';
  readonly onCommit: (value: Value) => void;
}

export function SelectField<Value extends string>({
  options,
  placeholder,
  disabled,
  value,
  onCommit,
  ...field
}: SelectFieldProps<Value>) {
  return (
    <FieldShell {...field}>
      {(control) => (
        <select
          {...control}
          value={value}
          disabled={disabled}
          required={placeholder !== undefined}
          title={options.find((option) => option.value === value)?.label ?? placeholder}
          onChange={(event) => {
            const chosen = options.find((option) => option.value === event.target.value);
            if (chosen) onCommit(chosen.value);
          }}
        >
          {placeholder !== undefined && (
            <option value="" disabled>
              {placeholder}
            </option>
          )}
          {options.map((option) => (
            <option key={option.value} value={option.value}>
              {option.label}
            </option>
          ))}
        </select>
      )}
    </FieldShell>
  );
}
