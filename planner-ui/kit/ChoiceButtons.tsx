import styles from './ChoiceButtons.module.css';
import type { Option } from './option.ts';

export interface DescribedOption<Value extends string> extends Option<Value> {
  readonly description?: string;
}

interface ChoiceButtonsProps<Value extends string> {
  /** Says what the choice is about; read out, not shown. */
  readonly label: string;
  readonly options: readonly DescribedOption<Value>[];
  /** Null if none of the options is chosen. */
  readonly value: Value | null;
  readonly onCommit: (value: Value) => void;
}

/** A choice between a few large buttons, with room for a sentence about each option. */
export function ChoiceButtons<Value extends string>({
  label,
  options,
  value,
  onCommit,
}: ChoiceButtonsProps<Value>) {
  return (
    <fieldset className={styles['choices']} aria-label={label}>
      {options.map((option) => (
        <button
          key={option.value}
          type="button"
          className={styles['choice']}
          aria-pressed={value === null ? undefined : option.value === value}
          aria-label={[option.label, option.description].filter(Boolean).join(', ')}
          onClick={() => onCommit(option.value)}
        >
          <span className={styles['label']}>{option.label}</span>
          {option.description && (
            <span className={styles['description']}>{option.description}</span>
          )}
        </button>
      ))}
    </fieldset>
  );
}
