import { useId } from 'react';
import { describedBy } from './describedBy.ts';
import styles from './Switch.module.css';

interface SwitchProps {
  readonly label: string;
  readonly hint?: string;
  /** A smaller label, for a switch beside a title. */
  readonly small?: boolean;
  readonly disabled?: boolean;
  /** The id of an element elsewhere that explains more. */
  readonly 'aria-describedby'?: string | undefined;
  readonly checked: boolean;
  readonly onChange: (checked: boolean) => void;
}

/**
 * Turns something on or off immediately. What takes effect only with a button needs a tick box
 * instead.
 */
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
