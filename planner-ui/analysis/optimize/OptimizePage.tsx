import { useState } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { ButtonLink } from '../../kit/Button.tsx';
import { Card, Cards, CardText } from '../../kit/Card.tsx';
import { LearnAboutScreen } from '../../learn/LearnAboutScreen.tsx';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { useAfterPaint } from '../../workspace/useAfterPaint.ts';
import { AppliedNotice } from './AppliedNotice.tsx';
import { useApplyAndPutBack } from './applyAndPutBack.ts';
import { DEFAULT_AIM, hasBenefit, OptimizerCards } from './OptimizerCards.tsx';
import {
  OPTIMIZER_RETIREMENT_ACTION_HEADING,
  OPTIMIZER_RETIREMENT_ACTION_NEXT_STEP,
  OPTIMIZER_TITLE,
  optimizerRetirementActionExplanation,
} from './recommendationTexts.ts';
import { optimizerUnsupportedRetirementActions } from './recordedActions.ts';

/**
 * Shows whether money should move to Roth accounts, how much and when. Recommends nothing for a
 * plan with recorded retirement actions.
 */
export function OptimizePage() {
  const plan = useAfterPaint(useSoundPlan());
  const startYear = projectionStartYear(plan, new Date());
  // The aim is kept here and not in `OptimizerCards`, which disappears while the plan has recorded
  // actions.
  const [aim, setAim] = useState(DEFAULT_AIM);
  if (aim.coOptimizeClaimAge && !hasBenefit(plan)) setAim({ ...aim, coOptimizeClaimAge: false });
  const { lastChange, isNew, apply, putBack } = useApplyAndPutBack();
  return (
    <Cards>
      {lastChange && (
        <AppliedNotice
          key={String(lastChange.isPutBack)}
          isPutBack={lastChange.isPutBack}
          isNew={isNew}
          onPutBack={putBack}
        />
      )}
      {plan.strategies.retirementActions.length > 0 ? (
        <RecordedActionsCard plan={plan} />
      ) : (
        <OptimizerCards
          plan={plan}
          startYear={startYear}
          aim={aim}
          onAim={setAim}
          onApply={apply}
        />
      )}
      <LearnAboutScreen />
    </Cards>
  );
}

function RecordedActionsCard({ plan }: { readonly plan: Plan }) {
  return (
    <Card
      title={OPTIMIZER_TITLE}
      answer={OPTIMIZER_RETIREMENT_ACTION_HEADING}
      action={<ButtonLink to={`/plan/${plan.id}/strategy`}>Go to Strategy</ButtonLink>}
    >
      <CardText
        notes={[optimizerRetirementActionExplanation(optimizerUnsupportedRetirementActions(plan))]}
      >
        {OPTIMIZER_RETIREMENT_ACTION_NEXT_STEP}
      </CardText>
    </Card>
  );
}
