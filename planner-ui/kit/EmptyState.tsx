import type { ReactNode } from 'react';
import styles from './EmptyState.module.css';

interface EmptyStateProps {
  /** The button or link that people begin with. */
  readonly action?: ReactNode;
  /** Says what belongs here. */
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
