import { type ReactNode, useId } from 'react';
import styles from './Card.module.css';

interface CardProps {
  readonly title: string;
  /** What the page has found out, as a sentence. The title then stands small above it. */
  readonly answer?: ReactNode;
  /** Whether the answer was found before the plan last changed. */
  readonly isOutdated?: boolean;
  /** Shows the answer in the largest type, for the one that people look up every day. */
  readonly isHeadline?: boolean;
  /** Stands on the right of the title: the card's main action, or a switch of what it shows. */
  readonly action?: ReactNode;
  /** Says under the title what belongs here. */
  readonly hint?: ReactNode;
  readonly children?: ReactNode;
}

/** A section of a page. Its content is divided by thin lines and space, never by another card. */
export function Card({
  title,
  answer,
  isOutdated = false,
  isHeadline = false,
  action,
  hint,
  children,
}: CardProps) {
  const titleId = useId();
  const hasAnswer = answer !== undefined;
  return (
    <section
      className={styles['card']}
      aria-labelledby={titleId}
      data-answer={hasAnswer}
      data-outdated={isOutdated}
    >
      <header className={styles['head']}>
        <div className={styles['title']}>
          <h2 id={titleId}>{title}</h2>
          {hasAnswer && (
            <p className={styles['answer']} data-headline={isHeadline}>
              {answer}
            </p>
          )}
          {isOutdated && <p className={styles['outdated']}>From before your last change.</p>}
        </div>
        {action}
      </header>
      {hint && <p className={styles['hint']}>{hint}</p>}
      {children}
    </section>
  );
}

/** The cards of a page, one below the other. */
export function Cards({ children }: { readonly children: ReactNode }) {
  return <div className={styles['cards']}>{children}</div>;
}

interface CardPartProps {
  readonly title: string;
  /**
   * Small text beside the title, such as what the figures refer to or in which year's dollars they
   * are.
   */
  readonly note?: ReactNode;
  readonly children: ReactNode;
}

/** One of several charts or tables that share a card. */
export function CardPart({ title, note, children }: CardPartProps) {
  const titleId = useId();
  return (
    <section className={styles['part']} aria-labelledby={titleId}>
      <header>
        <h3 id={titleId}>{title}</h3>
        {note && <span className={styles['note']}>{note}</span>}
      </header>
      {children}
    </section>
  );
}

/** Parts of a card side by side, as many as have room. */
export function CardParts({ children }: { readonly children: ReactNode }) {
  return <div className={styles['parts']}>{children}</div>;
}

interface CardTextProps {
  /** Further facts that people need to know, as one small paragraph each. */
  readonly notes?: readonly string[];
  /**
   * Lets the text take the card's full width, for a single sentence that should fit on one line.
   */
  readonly isWide?: boolean;
  readonly children: ReactNode;
}

/** What an answer rests on, in up to three lines. */
export function CardText({ notes = [], isWide = false, children }: CardTextProps) {
  return (
    <div className={styles['text']} data-wide={isWide}>
      <p>{children}</p>
      {notes.map((note) => (
        <p key={note} className={styles['note']}>
          {note}
        </p>
      ))}
    </div>
  );
}

/** The buttons below what a card shows, with a word on what they do. */
export function CardActions({ children }: { readonly children: ReactNode }) {
  return <div className={styles['actions']}>{children}</div>;
}
