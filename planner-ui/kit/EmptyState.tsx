import type { ReactNode } from 'react';
import styles from './EmptyState.module.css';

interface EmptyStateProps {
  /** A button or link that leads on. */
  readonly action?: ReactNode;
  /** Says why there is nothing here, or what belongs here. */
  readonly children: ReactNode;
}

export function EmptyState({ action, children }: EmptyStateProps) {
  return (
    <div className={styles['empty']}>
      <p>{children}</p>
      {action}
    </div>
  );
}
