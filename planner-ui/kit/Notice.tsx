import type { ReactNode } from 'react';
import styles from './Notice.module.css';

interface NoticeProps {
  readonly kind: 'good' | 'info' | 'warn' | 'bad';
  /** A link or button that leads on. */
  readonly action?: ReactNode;
  /** What stands first says what is the matter; the rest tells details. */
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
