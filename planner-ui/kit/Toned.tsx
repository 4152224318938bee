import type { ReactNode } from 'react';
import styles from './Toned.module.css';

interface TonedProps {
  readonly tone: 'good' | 'warn' | 'bad';
  readonly children: ReactNode;
}

/** Words or figures in the color of what they mean, such as "runs out in 2046". */
export function Toned({ tone, children }: TonedProps) {
  return <span className={styles[tone]}>{children}</span>;
}

interface SignedProps {
  /** The amount of the change. Only its sign matters here. */
  readonly value: number;
  /** Whether more or less is better. */
  readonly better: 'more' | 'less';
  /** The change as text. */
  readonly children: ReactNode;
}

/** A change in the color of what it means: more tax is worse, more savings are better. */
export function Signed({ value, better, children }: SignedProps) {
  const gain = better === 'more' ? value : -value;
  const tone = gain > 0 ? 'good' : gain < 0 ? 'bad' : 'same';
  return <span className={styles[tone]}>{children}</span>;
}
