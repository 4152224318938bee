import styles from './FilterSelect.module.css';
import type { Option } from './option.ts';

interface FilterSelectProps<Value extends string> {
  /** Read out, not shown. */
  readonly label: string;
  /**
   * Shown before the choice. Not needed if the place of the choice or options such as "Any urgency"
   * say what it is for.
   */
  readonly caption?: string;
  readonly options: readonly Option<Value>[];
  readonly disabled?: boolean;
  readonly value: Value;
  readonly onCommit: (value: Value) => void;
}

/** A small choice outside of forms, such as which rows of a list are shown. */
export function FilterSelect<Value extends string>({
  label,
  caption,
  options,
  disabled,
  value,
  onCommit,
}: FilterSelectProps<Value>) {
  const select = (
    <select
      className={styles['filter']}
      aria-label={label}
      disabled={disabled}
      value={value}
      onChange={({ target }) => {
        const chosen = options.find((option) => option.value === target.value);
        if (chosen) onCommit(chosen.value);
      }}
    >
      {options.map((option) => (
        <option key={option.value} value={option.value}>
          {option.label}
        </option>
      ))}
    </select>
  );
  if (caption === undefined) return select;
  return (
    <span className={styles['captioned']}>
      <span aria-hidden="true">{caption}</span>
      {select}
    </span>
  );
}
