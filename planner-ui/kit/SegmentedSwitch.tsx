import type { Option } from './option.ts';
import styles from './SegmentedSwitch.module.css';

interface SegmentedSwitchProps<Value extends string> {
  /** Says what the choice is about; read out, not shown. */
  readonly label: string;
  readonly options: readonly Option<Value>[];
  readonly value: Value;
  /** `tabs` is larger, for the main views of a card or dialog. */
  readonly size?: 'small' | 'tabs';
  readonly onCommit: (value: Value) => void;
}

/** A choice between a few short words, all of them in sight. */
export function SegmentedSwitch<Value extends string>({
  label,
  options,
  value,
  size = 'small',
  onCommit,
}: SegmentedSwitchProps<Value>) {
  return (
    <fieldset className={`no-print ${styles['switch']}`} data-size={size} aria-label={label}>
      {options.map((option) => (
        <button
          key={option.value}
          type="button"
          className={styles['segment']}
          aria-pressed={option.value === value}
          onClick={() => onCommit(option.value)}
        >
          {option.label}
        </button>
      ))}
    </fieldset>
  );
}
