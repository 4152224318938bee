import { useId } from 'react';
import styles from './CheckboxField.module.css';
import { helpTipOf } from './fieldHelp.tsx';
import type { FieldHelp } from './HelpTip.tsx';

interface CheckboxFieldProps extends FieldHelp {
  readonly label: string;
  readonly value: boolean;
  readonly onCommit: (value: boolean) => void;
}

export function CheckboxField({ label, value, onCommit, ...help }: CheckboxFieldProps) {
  const id = useId();
  return (
    <div data-tick>
      <div className={styles['field']}>
        <input
          id={id}
          type="checkbox"
          checked={value}
          onChange={(event) => onCommit(event.target.checked)}
        />
        <label htmlFor={id}>{label}</label>
        {helpTipOf(help)}
      </div>
    </div>
  );
}
