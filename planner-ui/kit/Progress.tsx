import { type ReactNode, useEffect, useId, useState } from 'react';
import { Button } from './Button.tsx';
import styles from './Progress.module.css';

interface ProgressProps {
  /** From 0 to 1. Undefined if nobody knows how much is left. */
  readonly value?: number;
  /** Says what is being done. */
  readonly children: ReactNode;
  readonly onStop?: () => void;
}

const SHOWN_AFTER_MS = 300;

/**
 * Shows the progress of long work. It appears after a moment, so that it does not flash up for
 * quick work.
 */
export function Progress({ value, children, onStop }: ProgressProps) {
  const [isShown, setShown] = useState(false);
  const textId = useId();
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), SHOWN_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div className={styles['progress']} data-shown={isShown}>
      <progress value={value} aria-labelledby={textId} />
      <span id={textId}>
        {children}
        {value !== undefined && ` ${Math.floor(value * 100)}%`}
      </span>
      {onStop && (
        <Button small onClick={onStop}>
          Stop
        </Button>
      )}
    </div>
  );
}
