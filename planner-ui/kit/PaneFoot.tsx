import type { ReactNode } from 'react';
import styles from './PaneFoot.module.css';

/** The foot of a pane: a notice of what has just happened, and below it the buttons. */
export function PaneFoot({ children }: { readonly children: ReactNode }) {
  return <div className={styles['foot']}>{children}</div>;
}

interface FootLineProps {
  readonly says?: ReactNode;
  /** The buttons, the main one last. */
  readonly children?: ReactNode;
}

export function FootLine({ says, children }: FootLineProps) {
  return (
    <div className={styles['line']}>
      <span>{says}</span>
      <span className={styles['buttons']}>{children}</span>
    </div>
  );
}
