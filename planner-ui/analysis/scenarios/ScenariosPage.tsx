import { useDeferredValue, useState } from 'react';
import { useLocation } from 'react-router';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { IssueSectionsSentence } from '../../form/IssueList.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Card, Cards } from '../../kit/Card.tsx';
import { LiveStatus } from '../../kit/LiveStatus.tsx';
import { LearnAboutScreen } from '../../learn/LearnAboutScreen.tsx';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { useAfterPaint } from '../../workspace/useAfterPaint.ts';
import { AddScenario } from './AddScenario.tsx';
import { ComparisonCard } from './ComparisonCard.tsx';
import { OverviewCard } from './OverviewCard.tsx';

/** Lets the user create variants of the plan with one change each, and compare them with it. */
export function ScenariosPage() {
  const { issues } = usePlan();
  return (
    <Cards>
      {issues.length > 0 ? <NoComparison /> : <ComparableScenarios />}
      <LearnAboutScreen />
    </Cards>
  );
}

const UNAVAILABLE =
  'Scenario comparison is unavailable while the plan has validation issues. Fix the highlighted plan fields to continue.';

function NoComparison() {
  return (
    <Card title="Scenario comparison unavailable">
      <LiveStatus assertive message={UNAVAILABLE} />
      <p>
        {UNAVAILABLE} <IssueSectionsSentence />
      </p>
    </Card>
  );
}

function ComparableScenarios() {
  const plan = useAfterPaint(useSoundPlan());
  const startYear = projectionStartYear(plan, new Date());
  const { state } = useLocation();
  // If the user has just added a scenario on another page, starts with that one.
  const [chosenId, choose] = useState<string | null>(state?.scenarioId ?? null);
  const scenario = plan.scenarios.find(({ id }) => id === chosenId) ?? plan.scenarios[0] ?? null;
  // Delays the comparison, so that the page appears and the radio buttons react at once.
  const shown = useDeferredValue(scenario, null);
  return (
    <>
      <AddScenario plan={plan} startYear={startYear} onAdded={choose} />
      <OverviewCard
        plan={plan}
        startYear={startYear}
        selectedId={scenario?.id ?? null}
        onSelect={choose}
      />
      {shown && <ComparisonCard plan={plan} scenario={shown} startYear={startYear} />}
    </>
  );
}
