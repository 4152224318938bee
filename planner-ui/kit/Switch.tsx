import { useId } from 'react';
import { describedBy } from './describedBy.ts';
import styles from './Switch.module.css';

interface SwitchProps {
  readonly label: string;
  readonly hint?: string;
  /** Beside a title, as wide as what it says. */
  readonly small?: boolean;
  readonly disabled?: boolean;
  /** Of a text elsewhere that tells more. */
  readonly 'aria-describedby'?: string | undefined;
  readonly checked: boolean;
  readonly onChange: (checked: boolean) => void;
}

/** Turns something on or off at once. What waits for a button is a tick box. */
export function Switch({
  label,
  hint,
  small = false,
  disabled = false,
  'aria-describedby': described,
  checked,
  onChange,
}: SwitchProps) {
  const id = useId();
  const hintId = hint && `${id}-hint`;
  return (
    <div className={styles['field']} data-small={small}>
      <div>
        <label htmlFor={id}>{label}</label>
        {hint && <p id={hintId}>{hint}</p>}
      </div>
      <input
        id={id}
        type="checkbox"
        role="switch"
        disabled={disabled}
        aria-describedby={describedBy(hintId, described)}
        aria-checked={checked}
        checked={checked}
        onChange={({ target }) => onChange(target.checked)}
      />
    </div>
  );
}
