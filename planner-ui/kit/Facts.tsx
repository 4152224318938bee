import type { ReactNode } from 'react';
import styles from './Facts.module.css';

interface FactsProps {
  readonly items: readonly { readonly term: string; readonly value: ReactNode }[];
}

/** A list of terms, each with its value to the right. */
export function Facts({ items }: FactsProps) {
  return (
    <dl className={styles['facts']}>
      {items.map(({ term, value }) => (
        <div key={term}>
          <dt>{term}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}
