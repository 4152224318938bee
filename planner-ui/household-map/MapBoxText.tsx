import type { ReactNode } from 'react';
import styles from './MapBoxText.module.css';

interface MapBoxTextProps {
  readonly name: string;
  /** Shown to the right of the name. */
  readonly mark?: ReactNode;
  readonly detail: string;
  /** Shown after `detail`. If there is too little room, `detail` is cut first. */
  readonly figure?: string | null;
  /** A third line. */
  readonly more?: string | null;
}

export function MapBoxText({ name, mark, detail, figure, more }: MapBoxTextProps) {
  return (
    <>
      <span className={styles['line']}>
        <strong className={styles['cut']}>{name}</strong>
        {mark}
      </span>
      <span className={styles['line']} data-detail>
        <span className={styles['cut']}>{detail}</span>
        {figure && <span className={styles['figure']}> · {figure}</span>}
      </span>
      {more && (
        <span className={styles['line']} data-detail>
          <span className={styles['cut']}>{more}</span>
        </span>
      )}
    </>
  );
}
