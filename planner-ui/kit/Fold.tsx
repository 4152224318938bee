import { type ReactNode, useState } from 'react';
import styles from './Fold.module.css';

interface FoldProps {
  readonly title: ReactNode;
  /** Whether something in it is set, so that it starts open. */
  readonly isSet?: boolean;
  /** For what takes time to draw, and cannot be wrong: made once somebody opens it. */
  readonly isLate?: boolean;
  /** In rows, where each has one. */
  readonly small?: boolean;
  readonly children: ReactNode;
}

/** What few people need. It stays in the page, so that what is wrong in it can be found. */
export function Fold({ title, isSet = false, isLate = false, small = false, children }: FoldProps) {
  // Only at first: later, whoever reads it says what is open.
  const [startsOpen] = useState(isSet);
  const [wasOpened, setOpened] = useState(isSet);
  return (
    <details
      className={styles['fold']}
      open={startsOpen}
      data-late={isLate}
      data-small={small}
      onToggle={({ currentTarget }) => {
        if (currentTarget.open) setOpened(true);
      }}
    >
      <summary>{title}</summary>
      <div className={styles['content']}>{(wasOpened || !isLate) && children}</div>
    </details>
  );
}
