import type { ReactNode } from 'react';
import styles from './Toned.module.css';

interface TonedProps {
  readonly tone: 'good' | 'warn' | 'bad';
  readonly children: ReactNode;
}

/** Words or figures in the colour of what they mean, such as "runs out in 2046". */
export function Toned({ tone, children }: TonedProps) {
  return <span className={styles[tone]}>{children}</span>;
}

interface SignedProps {
  /** What the change comes to. */
  readonly value: number;
  /** Which way is the better one. */
  readonly better: 'more' | 'less';
  /** The change as the page writes it. */
  readonly children: ReactNode;
}

/** A change in the colour of what it means: more tax is worse, more savings are better. */
export function Signed({ value, better, children }: SignedProps) {
  const gain = better === 'more' ? value : -value;
  const tone = gain > 0 ? 'good' : gain < 0 ? 'bad' : 'same';
  return <span className={styles[tone]}>{children}</span>;
}
