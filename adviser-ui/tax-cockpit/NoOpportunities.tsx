import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import styles from './NoOpportunities.module.css';

/** How most plans begin: they say how much, and not from which account. */
export function NoOpportunities({ planId }: { readonly planId: string }) {
  return (
    <EmptyState
      action={
        <div className={styles['ways']}>
          <ButtonLink to={`/plan/${planId}/optimize`}>Find the best conversions</ButtonLink>
          <ButtonLink to={`/plan/${planId}/strategy`}>Plan a gift</ButtonLink>
        </div>
      }
    >
      This proposal names no conversions, gifts or withdrawals yet.
    </EmptyState>
  );
}
