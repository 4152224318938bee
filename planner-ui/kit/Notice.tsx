import type { ReactNode } from 'react';
import styles from './Notice.module.css';

interface NoticeProps {
  readonly kind: 'good' | 'info' | 'warn' | 'bad';
  /** A link or button beside the text. */
  readonly action?: ReactNode;
  /** The main statement first, then any details. */
  readonly children: ReactNode;
}

export function Notice({ kind, action, children }: NoticeProps) {
  return (
    <div className={`${styles['notice']} ${styles[kind]}`}>
      <div className={styles['text']}>{children}</div>
      {action}
    </div>
  );
}
