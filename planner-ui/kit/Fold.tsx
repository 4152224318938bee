import { type ReactNode, useState } from 'react';
import styles from './Fold.module.css';

interface FoldProps {
  readonly title: ReactNode;
  /** Whether the fold starts open, because something in it is set or needs attention. */
  readonly isSet?: boolean;
  /**
   * Renders the content only when the fold is first opened. For content that is slow to draw and
   * contains no fields that could be invalid.
   */
  readonly isLate?: boolean;
  /** A less conspicuous title, such as for folds in the rows of a list. */
  readonly small?: boolean;
  readonly children: ReactNode;
}

/**
 * Hides what few people need until they open it. Unless `isLate` is set, the content is in the page
 * even while hidden, so that an invalid field in it can be found and shown.
 */
export function Fold({ title, isSet = false, isLate = false, small = false, children }: FoldProps) {
  // Keeps the first value. Otherwise the fold would close when the user empties the last field in
  // it.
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
