import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { Cards } from '../../kit/Card.tsx';
import { LearnAboutScreen } from '../../learn/LearnAboutScreen.tsx';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { useAfterPaint } from '../../workspace/useAfterPaint.ts';
import { SpendingAnswerCard } from './SpendingAnswerCard.tsx';
import { SpendingShapesCard } from './SpendingShapesCard.tsx';
import { WithdrawalRulesCard } from './WithdrawalRulesCard.tsx';

/** The most that lasts, then with spending that changes with age, and by rules of thumb. */
export function SpendingSolverPage() {
  const plan = useAfterPaint(useSoundPlan());
  const asked = { plan, startYear: projectionStartYear(plan, new Date()) };
  return (
    <Cards>
      <SpendingAnswerCard {...asked} />
      <SpendingShapesCard {...asked} />
      <WithdrawalRulesCard {...asked} />
      <LearnAboutScreen />
    </Cards>
  );
}
