import { type ReactNode, useEffect, useState } from 'react';
import { Button } from './Button.tsx';
import styles from './Progress.module.css';

interface ProgressProps {
  /** From 0 to 1. Left out where nobody knows how far it is. */
  readonly value?: number;
  /** Says what is being done. */
  readonly children: ReactNode;
  readonly onStop?: () => void;
}

const SHOWN_AFTER_MS = 300;

/** Long work. What is done at once never flashes up. */
export function Progress({ value, children, onStop }: ProgressProps) {
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), SHOWN_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div className={styles['progress']} data-shown={isShown}>
      <progress value={value} />
      <span>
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
