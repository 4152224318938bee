import { type ReactNode, useEffect, useId, useRef } from 'react';
import { useLocation } from 'react-router';
import styles from './Subsection.module.css';

interface SubsectionProps {
  readonly title: string;
  readonly hint?: ReactNode;
  /** The id for links to the subsection. */
  readonly anchor?: string;
  readonly children: ReactNode;
}

/** A part of a card, with a heading of its own. */
export function Subsection({ title, hint, anchor, children }: SubsectionProps) {
  const titleId = useId();
  const { hash } = useLocation();
  const section = useRef<HTMLElement>(null);
  // The router changes the address, but does not scroll to the anchor.
  useEffect(() => {
    if (anchor && hash === `#${anchor}`) section.current?.scrollIntoView();
  }, [hash, anchor]);
  return (
    <section ref={section} id={anchor} className={styles['subsection']} aria-labelledby={titleId}>
      <h3 id={titleId}>{title}</h3>
      {hint && <p className={styles['hint']}>{hint}</p>}
      {children}
    </section>
  );
}
