import { type ReactNode, useId } from 'react';
import styles from './AppRow.module.css';

interface AppRowProps {
  readonly name: string;
  readonly state?: ReactNode;
  /** The row's buttons, at the right. */
  readonly verbs?: ReactNode;
  /** Content below the row, over its full width. */
  readonly details?: ReactNode;
  readonly children?: ReactNode;
}

/** A row of the card with an app's name, its state and a sentence about it. */
export function AppRow({ name, state, verbs, details, children }: AppRowProps) {
  const nameId = useId();
  return (
    <section className={styles['row']} aria-labelledby={nameId}>
      <div className={styles['about']}>
        <div className={styles['name']}>
          <h3 id={nameId}>{name}</h3>
          {state}
        </div>
        {children && <p>{children}</p>}
      </div>
      <div className={styles['verbs']}>{verbs}</div>
      {details && <div className={styles['details']}>{details}</div>}
    </section>
  );
}
