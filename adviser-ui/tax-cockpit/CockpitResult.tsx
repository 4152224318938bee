/*
 * Turns the state of the cockpit build into the main pane: progress, errors, a warning about an
 * outdated year, the trade-offs and the list of actions. Nothing is computed here beyond comparing
 * years, since the build and the adoption come in as the results of their hooks. Before the first
 * build, the proposal itself decides whether the user is told to build or that there is nothing to
 * build for.
 */
import type { Plan } from '#engine/model/plan.ts';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { LiveStatus } from '#planner-ui/kit/LiveStatus.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { Progress } from '#planner-ui/kit/Progress.tsx';
import { namesInPlan } from './actionWords.ts';
import styles from './CockpitResult.module.css';
import { cockpitYearStaleText } from './checklistTexts.ts';
import { NoOpportunities } from './NoOpportunities.tsx';
import { OpportunityList } from './OpportunityList.tsx';
import { Tradeoffs } from './Tradeoffs.tsx';
import type { useCockpitBuild } from './useCockpitBuild.ts';
import type { useOpportunityAdoption } from './useOpportunityAdoption.ts';

interface CockpitResultProps {
  readonly planId: string;
  readonly proposal: Plan;
  readonly cockpit: ReturnType<typeof useCockpitBuild>;
  readonly adoption: ReturnType<typeof useOpportunityAdoption>;
  readonly isBusy: boolean;
}

/** Shows the result of the last build, or how to get one. */
export function CockpitResult({ planId, proposal, cockpit, adoption, isBusy }: CockpitResultProps) {
  const { build, isBuilding, buildError, objectivePolicyId, liveStartYear } = cockpit;
  const liveYear = liveStartYear();
  // A build stays on screen after the year turns. It is then marked as stale, which also disables
  // the buttons that adopt its actions.
  const isStale = build !== null && build.startYear !== liveYear;
  const isAnythingAhead = proposal.strategies.retirementActions.some(
    ({ year }) => year >= liveYear,
  );
  // The actions of a build win, even if it is stale. Without a build, null means that building is
  // worthwhile and shows the hint, while an empty list goes straight to `NoOpportunities`. For
  // example, a proposal whose last action is in 2026 gives an empty list once the live year is
  // 2027.
  const actions = build?.result.view.actions ?? (isAnythingAhead ? null : []);
  return (
    <div className={styles['result']}>
      {isBuilding && <Progress>Weighing both plans…</Progress>}
      <LiveStatus message={build && buildError === null ? 'Both plans are weighed.' : ''} />
      {buildError !== null && (
        <div role="alert">
          <Notice kind="bad">{buildError}</Notice>
        </div>
      )}
      {isStale && <Notice kind="warn">{cockpitYearStaleText(build.startYear, liveYear)}</Notice>}
      {build && objectivePolicyId && (
        <Tradeoffs tradeoffs={build.result.tradeoffs} aim={objectivePolicyId} />
      )}
      {actions === null && !isBuilding && (
        <EmptyState>
          Choose an aim and build. Then the conversions, gifts and withdrawals of this proposal
          stand here, with what they change.
        </EmptyState>
      )}
      {actions?.length === 0 && (
        <NoOpportunities planId={planId} proposal={proposal} startYear={liveYear} />
      )}
      {actions && (
        <OpportunityList
          actions={actions}
          names={namesInPlan(proposal)}
          itemOf={adoption.adoptedItem}
          isBusy={isBusy}
          isStale={isStale}
          onAdopt={adoption.adoptAction}
        />
      )}
    </div>
  );
}
