import { Card } from './Card.tsx';
import {
  countByStatus,
  IMPORT_STATUS_LABEL,
  IMPORT_STATUS_ORDER,
  type ImportReviewItem,
} from './importReview.ts';
import styles from './ReviewChecklist.module.css';

interface ReviewChecklistProps {
  readonly items: readonly ImportReviewItem[];
}

/** Lists the notes on an import, so that the user can check what it did. */
export function ReviewChecklist({ items }: ReviewChecklistProps) {
  return (
    <Card title="Review what was imported">
      <p>
        Nothing imports silently: every value placed in the draft plan, every assumption made for
        you, and everything that could not be brought over is listed here. You can change all of it
        in the planner.
      </p>
      <ReviewItems items={items} />
    </Card>
  );
}

/** The items of a `ReviewChecklist`, without a card around them. */
export function ReviewItems({ items }: ReviewChecklistProps) {
  const counts = countByStatus(items);
  return IMPORT_STATUS_ORDER.filter((status) => counts[status] > 0).map((status) => (
    <section key={status} className={styles['group']}>
      <h3>
        {IMPORT_STATUS_LABEL[status]} ({counts[status]})
      </h3>
      <ul>
        {items
          .filter((item) => item.status === status)
          .map(({ source, detail }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two rows may say the same
            <li key={index}>
              <strong>{source}</strong>: {detail}
            </li>
          ))}
      </ul>
    </section>
  ));
}
