/*
 * Wraps its children in a section that takes its accessible name from its own heading.
 */
import { type ReactNode, useId } from 'react';
import styles from './Subsection.module.css';

interface SubsectionProps {
  readonly title: string;
  readonly hint?: ReactNode;
  readonly children: ReactNode;
}

/** A subject of its own within a section's card. */
export function Subsection({ title, hint, children }: SubsectionProps) {
  // Unique per instance, so several subsections on one page do not share a heading id.
  const titleId = useId();
  return (
    <section className={styles['subsection']} aria-labelledby={titleId}>
      <header>
        <h3 id={titleId}>{title}</h3>
        {hint && <p>{hint}</p>}
      </header>
      {children}
    </section>
  );
}
