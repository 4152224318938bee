import type { ReactNode } from 'react';
import { FieldShell } from '../kit/FieldShell.tsx';
import type { Option } from '../kit/option.ts';
import { type PlanFieldProps, useShellProps } from './fieldHelp.tsx';

interface FieldOption<Value extends string> extends Option<Value> {
  /** The option is shown, but cannot be chosen. */
  readonly isDisabled?: boolean;
  /** The reason why the option cannot be chosen. */
  readonly tip?: string | undefined;
}

interface SelectFieldProps<Value extends string> extends PlanFieldProps {
  readonly options: readonly FieldOption<Value>[];
  /** Shown while none of the options is chosen. It cannot be chosen itself. */
  readonly placeholder?: string;
  readonly disabled?: boolean;
  /** A remark on the choice, shown under the field. */
  readonly note?: string | null;
  readonly action?: ReactNode;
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
  const chosen = options.find((option) => option.value === value);
  return (
    <FieldShell {...useShellProps(field)}>
      {(control) => (
        <select
          {...control}
          // If the value is not among the options, chooses the placeholder. If there is no
          // placeholder either, React chooses the first enabled option.
          value={chosen?.value ?? ''}
          disabled={disabled}
          required={placeholder !== undefined}
          title={chosen?.label ?? placeholder}
          onChange={({ target }) => {
            const option = options.find((one) => one.value === target.value);
            if (option) onCommit(option.value);
          }}
        >
          {placeholder !== undefined && !chosen && (
            <option value="" disabled>
              {placeholder}
            </option>
          )}
          {options.map((option) => (
            <option
              key={option.value}
              value={option.value}
              disabled={option.isDisabled}
              title={option.tip}
            >
              {option.label}
            </option>
          ))}
        </select>
      )}
    </FieldShell>
  );
}
