import type { ReactNode } from 'react';
import styles from './CardHint.module.css';

/** Says under a card's title what belongs into it. */
export function CardHint({ children }: { readonly children: ReactNode }) {
  return <p className={styles['hint']}>{children}</p>;
}
