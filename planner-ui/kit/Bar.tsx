import type { ReactNode } from 'react';
import styles from './Bar.module.css';

interface BarProps {
  /** How much of its track the bar fills, from 0 to 1. */
  readonly share: number;
  /**
   * If a table marks the plan or what the user chose, that bar is `accent`, and the alternatives to
   * it are `muted`.
   */
  readonly tone?: 'accent' | 'muted' | 'good' | 'bad';
  /** Draws the bar below the figure instead of beside it, for tables with several other columns. */
  readonly isBelow?: boolean;
  /** The figure itself. */
  readonly children: ReactNode;
}

/** A figure in a table, with a bar that lets it be compared at a glance. */
export function Bar({ share, tone = 'accent', isBelow = false, children }: BarProps) {
  // `share` is `NaN` if it was computed as 0 divided by 0.
  const length = `${100 * Math.min(1, Math.max(0, share || 0))}%`;
  return (
    <span className={styles['bar']} data-bar={isBelow ? 'below' : 'beside'}>
      <span className={styles['track']} aria-hidden="true">
        <span className={styles[tone]} style={{ width: length }} />
      </span>
      <span className={styles['figure']}>{children}</span>
    </span>
  );
}
