import { Link } from 'react-router';
import { countOf } from '#planner-ui/explain/countOf.ts';
import styles from './IntakeQueue.module.css';

interface DiscoveryFollowUpsBadgeProps {
  readonly count: number;
  /**
   * The plan whose household map the badge links to. Undefined if the client has no readable plan.
   */
  readonly planId: string | undefined;
}

/** How many discovery follow-ups are still open for a client. */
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
          // Otherwise the click would also open the row's review.
          onClick={(event) => event.stopPropagation()}
        >
          {text}
        </Link>
      )}
    </small>
  );
}
