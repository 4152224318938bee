/*
 * Translates between undefined, which the worksheet uses for an unknown number, and null, which
 * the form fields use for an empty one. A 0 passes both ways as a known number.
 */
import type { PlanFieldProps } from '../../form/fieldHelp.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';

interface OptionalNumberProps extends PlanFieldProps {
  /** Undefined if the number is unknown. The field is then empty. */
  readonly value: number | undefined;
  readonly onCommit: (value: number | undefined) => void;
}

export function OptionalMoneyField({ value, onCommit, ...field }: OptionalNumberProps) {
  return (
    <MoneyField
      {...field}
      allowNull
      placeholder="not known"
      value={value ?? null}
      onCommit={(amount) => onCommit(amount ?? undefined)}
    />
  );
}

/**
 * Counts are rounded, so 2.5 is committed as 3, and have a minimum of 0. Money fields set no
 * minimum here.
 */
export function OptionalCountField({ value, onCommit, ...field }: OptionalNumberProps) {
  return (
    <NumberField
      {...field}
      allowNull
      min={0}
      placeholder="not known"
      value={value ?? null}
      onCommit={(count) => onCommit(count === null ? undefined : Math.round(count))}
    />
  );
}
