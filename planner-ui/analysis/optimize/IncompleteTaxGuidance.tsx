import { useMemo, useState } from 'react';
import { Link } from 'react-router';
import { withOptimizedConversions } from '#engine/decisions/candidate.ts';
import type { Plan } from '#engine/model/plan.ts';
import { STATE_TAX_WORKSHEET_ANCHOR } from '../../editor/assumptions/yearFacts.ts';
import { ButtonLink } from '../../kit/Button.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { TakesFocus } from '../../kit/TakesFocus.tsx';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { useProjection } from '../../workspace/useProjection.ts';
import { type IncompleteYearEvidence, stateTaxIncompleteGuidance } from './incompleteTaxTexts.ts';
import { openStateFacts, type StateGap } from './openStateFacts.ts';
import type { OptimizeView } from './optimizeView.ts';
import { StateQuestions } from './StateQuestions.tsx';

/**
 * Asks for facts without which the tax of a schedule is incomplete, and says which others are
 * missing.
 */
export function IncompleteTaxGuidance(view: OptimizeView) {
  const [isRecorded, setRecorded] = useState(false);
  return (
    <>
      {isRecorded && (
        <TakesFocus>
          <Notice kind="good">Your answers are in the plan, for all its years.</Notice>
        </TakesFocus>
      )}
      {view.incompleteTaxYears.length > 0 && (
        <MissingFacts view={view} onRecorded={() => setRecorded(true)} />
      )}
    </>
  );
}

interface MissingFactsProps {
  readonly view: OptimizeView;
  readonly onRecorded: () => void;
}

function MissingFacts({ view, onRecorded }: MissingFactsProps) {
  const { request, incompleteTaxYears } = view;
  const { startYear } = request;
  const plan = useSoundPlan();
  const { summary, questions, gaps } = useOpenStateFacts(plan, view);
  const asked = useProjection(request.plan, startYear);
  const evidence = asked?.result.years.map(({ year, taxComputation, hecmComputation }) => ({
    year,
    taxIssues: taxComputation?.issues,
    hecmIssues: hecmComputation?.issues,
  }));
  const details = (
    <StateTaxIncompleteGuidancePanel
      plan={request.plan}
      incompleteYears={incompleteTaxYears}
      evidence={evidence ?? []}
    />
  );
  // The plan lacks no facts for state taxes. Unless it was edited since the answer, something else
  // is missing, which `details` reports.
  if (questions.length + gaps.length === 0) return plan === request.plan && details;
  return (
    <>
      {questions.length > 0 && (
        <>
          <Notice kind="warn">
            <p>{summary}</p>
            {questions.some(({ kind }) => kind !== 'pensionSource') && (
              <p>The usual answers are filled in. Change what is different for you.</p>
            )}
          </Notice>
          <StateQuestions questions={questions} startYear={startYear} onRecorded={onRecorded} />
        </>
      )}
      {gaps.map((gap) => (
        <GapNotice key={gap.sentence} gap={gap} planId={plan.id} />
      ))}
      <Fold title="What the tax calculation reports">{details}</Fold>
    </>
  );
}

/**
 * Looks at the plan both with and without the conversions, because each can lack facts that the
 * other doesn't need.
 */
function useOpenStateFacts(
  plan: Plan,
  { request: { startYear }, displayedConversions, schedule }: OptimizeView,
) {
  const conversions = displayedConversions.length > 0 ? displayedConversions : schedule.conversions;
  const converting = useMemo(
    () => withOptimizedConversions(plan, conversions),
    [plan, conversions],
  );
  const asItIs = useProjection(plan, startYear);
  const converted = useProjection(converting, startYear);
  return useMemo(
    () =>
      openStateFacts(plan, startYear, [
        ...(asItIs?.result.years ?? []),
        ...(converted?.result.years ?? []),
      ]),
    [plan, startYear, asItIs, converted],
  );
}

interface GapNoticeProps {
  readonly gap: StateGap;
  readonly planId: string;
}

function GapNotice({ gap: { sentence, page }, planId }: GapNoticeProps) {
  const way = page && WAYS[page];
  return (
    <Notice
      kind="warn"
      action={
        way && (
          <ButtonLink small to={`/plan/${planId}/${way.to}`}>
            {way.label}
          </ButtonLink>
        )
      }
    >
      {sentence}
    </Notice>
  );
}

const WAYS: Readonly<
  Record<NonNullable<StateGap['page']>, { readonly to: string; readonly label: string }>
> = {
  accounts: { to: 'accounts', label: 'Go to Accounts' },
  worksheet: { to: `assumptions#${STATE_TAX_WORKSHEET_ANCHOR}`, label: 'Go to the worksheet' },
  assumptions: { to: 'assumptions', label: 'Go to Assumptions' },
};

interface StateTaxIncompleteGuidancePanelProps {
  readonly plan: Plan;
  readonly incompleteYears: readonly number[];
  readonly evidence: readonly IncompleteYearEvidence[];
}

/**
 * Lists the missing facts that keep conversions from being compared. Links to the pages on which
 * some of them can be entered.
 */
export function StateTaxIncompleteGuidancePanel({
  plan,
  incompleteYears,
  evidence,
}: StateTaxIncompleteGuidancePanelProps) {
  const guidance = stateTaxIncompleteGuidance(incompleteYears, evidence);
  if (guidance === null) return null;
  const { summary, details, worksheetLinkLabel, accountsLinkLabel } = guidance;
  return (
    <Notice kind="warn">
      <p>{summary}</p>
      {details.length > 0 && (
        <ul>
          {details.map((detail) => (
            <li key={detail}>{detail}</li>
          ))}
        </ul>
      )}
      {worksheetLinkLabel && (
        <p>
          <Link to={`/plan/${plan.id}/assumptions#${STATE_TAX_WORKSHEET_ANCHOR}`}>
            {worksheetLinkLabel}
          </Link>
        </p>
      )}
      {accountsLinkLabel && (
        <p>
          <Link to={`/plan/${plan.id}/accounts`}>{accountsLinkLabel}</Link>
        </p>
      )}
    </Notice>
  );
}
