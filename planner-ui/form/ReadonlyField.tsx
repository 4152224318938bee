import { type ReactNode, useId } from 'react';
import { helpTipOf } from './fieldHelp.tsx';
import type { FieldHelp } from './HelpTip.tsx';
import styles from './ReadonlyField.module.css';

interface ReadonlyFieldProps extends Pick<FieldHelp, 'help' | 'learn'> {
  readonly label: string;
  readonly value: ReactNode;
}

/** A label with a text or a button where other fields have an input. */
export function ReadonlyField({ label, value, ...help }: ReadonlyFieldProps) {
  const id = useId();
  return (
    <div>
      <span id={id} className={styles['label']}>
        {label}
      </span>
      {helpTipOf(help)}
      {/* biome-ignore lint/a11y/useSemanticElements: an `output` would be read out at each change */}
      <div role="group" aria-labelledby={id} className={styles['value']}>
        {value}
      </div>
    </div>
  );
}
