import type { IntakeNote } from '#archive-parser/records/intake/intakeSessionBody.ts';
import styles from './IntakeReview.module.css';
import { pageName } from './intakeGlance.ts';

interface DocumentPageProps {
  readonly id: string;
  readonly page: IntakeNote;
}

/** The text of one page of a document, from which the adviser types values into the plan. */
export function DocumentPage({ id, page }: DocumentPageProps) {
  const name = pageName(page);
  return (
    <article id={id} tabIndex={-1} aria-label={name} className={styles['page']}>
      <h2>{name}</h2>
      <p>{page.detail}</p>
    </article>
  );
}
