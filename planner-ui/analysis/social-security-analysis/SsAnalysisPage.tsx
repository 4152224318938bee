import { useMemo, useState } from 'react';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import {
  type SocialSecurityClaimant,
  socialSecurityClaimants,
  socialSecurityStreamFor,
} from '#engine/socialSecurity/openClaims.ts';
import { piaAsOfPlan } from '../../explain/resolvedPia.ts';
import { ButtonLink } from '../../kit/Button.tsx';
import { Card, Cards } from '../../kit/Card.tsx';
import { SegmentedSwitch } from '../../kit/SegmentedSwitch.tsx';
import { LearnAboutScreen } from '../../learn/LearnAboutScreen.tsx';
import type { AskedPlan } from '../../plannerWorker/askedPlan.ts';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { useAfterPaint } from '../../workspace/useAfterPaint.ts';
import { claimsOf } from './applyClaims.ts';
import { BenefitsOnlyTab } from './BenefitsOnlyTab.tsx';
import { BreakEvenTab } from './BreakEvenTab.tsx';
import { BridgePanel } from './BridgePanel.tsx';
import { type SweptPlan, useClaimSweep } from './claimSweep.ts';
import { noBenefitEstimateReason } from './claimTexts.ts';
import { InYourPlanTab } from './InYourPlanTab.tsx';
import { RobustnessCard } from './RobustnessCard.tsx';
import { sweepAnswer } from './sweepTexts.ts';

const TITLE = 'Social Security Optimizer';

/**
 * Compares claim ages in three ways: on the whole plan, by the expected value of the benefits
 * alone, and by when waiting pays off.
 */
export function SsAnalysisPage() {
  const plan = useAfterPaint(useSoundPlan());
  const startYear = projectionStartYear(plan, new Date());
  const claimants = useMemo(() => socialSecurityClaimants(plan, startYear), [plan, startYear]);
  const asked = { plan, startYear };
  return (
    <Cards>
      {claimants.length === 0 ? (
        <NothingToAnalyze {...asked} />
      ) : (
        <ClaimAnalysis {...asked} claimants={claimants} />
      )}
    </Cards>
  );
}

function NothingToAnalyze({ plan, startYear }: AskedPlan) {
  const reasons = plan.household.people.flatMap((person) => {
    const stream = socialSecurityStreamFor(plan, person.id);
    return stream?.earnings?.length
      ? [noBenefitEstimateReason(person, stream, piaAsOfPlan(plan, startYear))]
      : [];
  });
  return (
    <Card title={TITLE}>
      <h3>No Social Security to analyze yet</h3>
      <p>
        Add a benefit for at least one person on the Social Security entry form and enter its
        monthly benefit (PIA) or earnings record, then come back here. A benefit of $0 has nothing
        to analyze.
      </p>
      {reasons.map((reason) => (
        <p key={reason}>{reason}</p>
      ))}
      <ButtonLink small to={`/plan/${plan.id}/social-security`}>
        Add a Social Security benefit
      </ButtonLink>
    </Card>
  );
}

const TABS = [
  { value: 'plan', label: 'In your plan' },
  { value: 'benefits', label: 'Benefits only' },
  { value: 'breakeven', label: 'Break-even' },
] as const;

interface ClaimAnalysisProps extends AskedPlan {
  readonly claimants: readonly SocialSecurityClaimant[];
}

function ClaimAnalysis({ plan, startYear, claimants }: ClaimAnalysisProps) {
  const [chosenTab, setTab] = useState<(typeof TABS)[number]['value']>('plan');
  // Marks the chosen tab at once. Its content follows a moment later, because it may take longer.
  const tab = useAfterPaint(chosenTab);
  const [claimsBefore] = useState(() => claimsOf(claimants));
  const isInPlan = tab === 'plan';
  const claimSweep = useClaimSweep({ plan, startYear }, isInPlan);
  const { answer: swept, isOutdated } = claimSweep.question;
  const personName = (personId: string) =>
    plan.household.people.find(({ id }) => id === personId)?.name ?? personId;
  const verdict = swept && sweepAnswer(swept.sweep, personName, startYear);
  const shared = { plan, startYear, claimants, personName };
  const isRefused = swept !== null && verdict === null;
  return (
    <>
      <Card
        title={TITLE}
        {...(isInPlan && !isRefused && { answer: verdict?.headline ?? '…' })}
        isOutdated={isInPlan && isOutdated}
        action={
          <SegmentedSwitch
            size="tabs"
            label="How to compare claim ages"
            options={TABS}
            value={chosenTab}
            onCommit={setTab}
          />
        }
      >
        {isInPlan && (
          <InYourPlanTab
            {...shared}
            claimSweep={claimSweep}
            verdict={verdict}
            claimsBefore={claimsBefore}
          />
        )}
        {tab === 'benefits' && <BenefitsOnlyTab {...shared} />}
        {tab === 'breakeven' && <BreakEvenTab {...shared} />}
      </Card>
      {isInPlan && swept && hasBestAges(swept) && (
        <RobustnessCard swept={swept} isOutdated={isOutdated} personName={personName} />
      )}
      <BridgePanel plan={plan} startYear={startYear} />
      <LearnAboutScreen />
    </>
  );
}

/** Whether several ages meet the conditions of the aim, so that they can be compared. */
const hasBestAges = ({ sweep }: SweptPlan): boolean =>
  sweep.ranked.filter(({ eligible }) => eligible).length > 1;
