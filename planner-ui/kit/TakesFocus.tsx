import { type ReactNode, useEffect, useRef } from 'react';
import styles from './TakesFocus.module.css';

interface TakesFocusProps {
  /** For the news that somebody asked for, and not for what comes by itself. */
  readonly isWanted?: boolean;
  readonly children: ReactNode;
}

/** News that takes the place of the button that was pressed for it: the reader goes on from here. */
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
