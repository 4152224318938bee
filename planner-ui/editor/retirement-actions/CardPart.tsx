import { type ReactNode, useId } from 'react';
import styles from './CardPart.module.css';

interface CardPartProps {
  readonly title: string;
  /** The id by which other pages link to it. */
  readonly anchor?: string;
  readonly hint?: ReactNode;
  readonly children: ReactNode;
}

/** What belongs together under a title of its own. */
export function CardPart({ title, anchor, hint, children }: CardPartProps) {
  const ownId = useId();
  const titleId = anchor ?? ownId;
  return (
    <section className={styles['part']} aria-labelledby={titleId}>
      <h3 id={titleId}>{title}</h3>
      {hint && <p>{hint}</p>}
      {children}
    </section>
  );
}
