import { type ReactNode, useState } from 'react';
import styles from './Fold.module.css';

interface FoldProps {
  readonly title: string;
  /** Whether something in it is set, so that it starts open. */
  readonly isSet?: boolean;
  readonly children: ReactNode;
}

/** What few people need. It stays in the page, so that what is wrong in it can be found. */
export function Fold({ title, isSet = false, children }: FoldProps) {
  // Only at first: later, whoever reads it says what is open.
  const [startsOpen] = useState(isSet);
  return (
    <details className={styles['fold']} open={startsOpen}>
      <summary>{title}</summary>
      <div className={styles['content']}>{children}</div>
    </details>
  );
}
