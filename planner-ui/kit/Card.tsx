import { type ReactNode, useId } from 'react';
import styles from './Card.module.css';

interface CardProps {
  readonly title: string;
  /** Stands on the right of the title: the card's main action, or a switch of what it shows. */
  readonly action?: ReactNode;
  /** Says under the title what belongs here. */
  readonly hint?: ReactNode;
  readonly children: ReactNode;
}

/** A section of a page. Inside it, hairlines and space part things, never another card. */
export function Card({ title, action, hint, children }: CardProps) {
  const titleId = useId();
  return (
    <section className={styles['card']} aria-labelledby={titleId}>
      <header className={styles['head']}>
        <h2 id={titleId}>{title}</h2>
        {action}
      </header>
      {hint && <p className={styles['hint']}>{hint}</p>}
      {children}
    </section>
  );
}
