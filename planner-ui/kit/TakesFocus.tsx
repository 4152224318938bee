import { type ReactNode, useEffect, useRef } from 'react';
import styles from './TakesFocus.module.css';

interface TakesFocusProps {
  /** Whether the user asked for this news. What appears by itself must not take the focus. */
  readonly isWanted?: boolean;
  readonly children: ReactNode;
}

/**
 * Moves the focus to news that the user asked for. The button pressed for it may be gone, and
 * people who use the keyboard or a screen reader can continue from here.
 */
export function TakesFocus({ isWanted = true, children }: TakesFocusProps) {
  const news = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isWanted) news.current?.focus();
  }, [isWanted]);
  return (
    <div ref={news} tabIndex={-1} className={styles['news']}>
      {children}
    </div>
  );
}
