import { Link } from 'react-router';
import { countOf } from '#planner-ui/explain/countOf.ts';
import styles from './IntakeQueue.module.css';

interface DiscoveryFollowUpsBadgeProps {
  readonly count: number;
  /** Whose map has them. */
  readonly planId: string | undefined;
}

/** What is still to be asked of a client. */
export function DiscoveryFollowUpsBadge({ count, planId }: DiscoveryFollowUpsBadgeProps) {
  const text = countOf(count, 'open discovery follow-up');
  return (
    <small className={styles['small']}>
      {planId === undefined ? (
        <span title="Open discovery follow-ups recorded on this client's household map.">
          {text}
        </span>
      ) : (
        <Link
          to={`/household-map/${planId}`}
          title="Open this client's household-map discovery follow-ups."
          // The row itself leads to the review.
          onClick={(event) => event.stopPropagation()}
        >
          {text}
        </Link>
      )}
    </small>
  );
}
