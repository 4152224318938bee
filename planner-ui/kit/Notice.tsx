import type { ReactNode } from 'react';
import styles from './Notice.module.css';

interface NoticeProps {
  readonly kind: 'good' | 'warn' | 'bad';
  /** A link or button that leads on. */
  readonly action?: ReactNode;
  readonly children: ReactNode;
}

export function Notice({ kind, action, children }: NoticeProps) {
  return (
    <div className={`${styles['notice']} ${styles[kind]}`}>
      <div>{children}</div>
      {action}
    </div>
  );
}
