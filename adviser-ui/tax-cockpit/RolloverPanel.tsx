import { useId } from 'react';
import { Link } from 'react-router';
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { RolloverReviewSummary } from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import styles from './ChecklistPanel.module.css';
import { rolloverErrorText } from './rollover/rolloverErrorText.ts';

interface RolloverPanelProps {
  readonly reviews: readonly RolloverReviewSummary[];
  /** Why some reviews are missing. Null if none is missing. */
  readonly refusal: RefusalReason | null;
}

/**
 * Lists the rollover reviews of a plan, newest first, and says why some are missing. Shows nothing
 * if the plan has none.
 */
export function RolloverPanel({ reviews, refusal }: RolloverPanelProps) {
  const titleId = useId();
  return (
    (reviews.length > 0 || refusal) && (
      <section className={styles['panel']} aria-labelledby={titleId}>
        <h2 id={titleId}>Annual rollover reviews</h2>
        {refusal && (
          <div role="alert">
            <Notice kind="bad">{rolloverErrorText(refusal)}</Notice>
          </div>
        )}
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
