import { type ReactNode, useId } from 'react';
import styles from './Card.module.css';

interface CardProps {
  readonly title: string;
  /**
   * The card's main statement in large type, such as a result. The title then stands small above
   * it.
   */
  readonly answer?: ReactNode;
  /** Whether the content was calculated before the user's last change. */
  readonly isOutdated?: boolean;
  /** Shows the answer in the type size of a page's title. */
  readonly isHeadline?: boolean;
  /**
   * Stands to the right of the title, or below it if there is no room: buttons, or fields for what
   * the card shows.
   */
  readonly action?: ReactNode;
  /** An explanation below the title. */
  readonly hint?: ReactNode;
  readonly children?: ReactNode;
}

/** A section of a page. Divide its content by thin lines and space, not by further cards. */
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

/** A part of a card with a title of its own, such as one of several charts. */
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
  /** Further facts, each as a small paragraph below the text. */
  readonly notes?: readonly string[];
  /** Lets the text take the full width of the card. */
  readonly isWide?: boolean;
  readonly children: ReactNode;
}

/** A paragraph about what the card shows. */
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

/** Buttons or links below what a card shows, perhaps with text about them. */
export function CardActions({ children }: { readonly children: ReactNode }) {
  return <div className={styles['actions']}>{children}</div>;
}
