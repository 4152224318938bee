import type { Plan } from '#engine/model/plan.ts';
import type { RothConversionStrategy } from '#engine/model/strategies.ts';
import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import styles from './NoOpportunities.module.css';

interface NoOpportunitiesProps {
  readonly planId: string;
  readonly proposal: Plan;
  /**
   * The year in which the compared plans start. A build ignores actions that are planned for
   * earlier years.
   */
  readonly startYear: number;
}

/**
 * Shown for a proposal without actions from `startYear` on, for example because it says how much to
 * convert each year, but not from which account.
 */
export function NoOpportunities({
  planId,
  proposal: { strategies },
  startYear,
}: NoOpportunitiesProps) {
  const wasAnythingNamed = strategies.retirementActions.some(({ year }) => year < startYear);
  return (
    <EmptyState
      action={
        <div className={styles['ways']}>
          <ButtonLink to={`/plan/${planId}/optimize`}>Find the best conversions</ButtonLink>
          <ButtonLink to={`/plan/${planId}/strategy`}>Plan a gift</ButtonLink>
        </div>
      }
    >
      {wasAnythingNamed
        ? `All that this proposal names was planned for years before ${startYear}.`
        : 'This proposal names no conversions, gifts or withdrawals yet.'}
      {convertsByYear(strategies.rothConversion) &&
        ' The conversions that it plans by year name no account yet, so nobody can carry them out.'}
    </EmptyState>
  );
}

const convertsByYear = (strategy: RothConversionStrategy): boolean =>
  'conversions' in strategy ? strategy.conversions.length > 0 : strategy.mode !== 'none';
