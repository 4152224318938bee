import { useId } from 'react';
import { Link } from 'react-router';
import type { RolloverReviewSummary } from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import styles from './ChecklistPanel.module.css';

/** The reviews of a plan, the newest first. Nothing where there are none. */
export function RolloverPanel({ reviews }: { readonly reviews: readonly RolloverReviewSummary[] }) {
  const titleId = useId();
  return (
    reviews.length > 0 && (
      <section className={styles['panel']} aria-labelledby={titleId}>
        <h2 id={titleId}>Annual rollover reviews</h2>
        <ul className={styles['links']}>
          {reviews.map(({ id, createdAtIso, acknowledgedAtIso }) => (
            <li key={id}>
              <Link to={`/rollover/${id}`}>
                {createdAtIso.slice(0, 10)}
                {acknowledgedAtIso && ' (acknowledged)'}
              </Link>
            </li>
          ))}
        </ul>
      </section>
    )
  );
}
