import { type ReactNode, useId } from 'react';
import styles from './AppRow.module.css';

interface AppRowProps {
  readonly name: string;
  readonly state?: ReactNode;
  /** The row's buttons: at the right, or below the text in a narrow window. */
  readonly verbs?: ReactNode;
  /** Content below text and buttons, over the row's full width. */
  readonly details?: ReactNode;
  readonly children?: ReactNode;
}

/**
 * A row of the card "Connect your AI": for one app, for all other apps together, or for the firm's
 * access.
 */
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
