import type { ReactNode } from 'react';
import styles from './Facts.module.css';

interface FactsProps {
  readonly items: readonly { readonly term: string; readonly value: ReactNode }[];
}

/** What is known of something, a line each. */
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
