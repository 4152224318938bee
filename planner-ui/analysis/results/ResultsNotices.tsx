import type { Plan } from '#engine/model/plan.ts';
import { guardrailThresholdDollars } from '#engine/montecarlo/guardrailThresholds.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { Notice } from '../../kit/Notice.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { startYearDollarsWord } from '../../planFields/startYearWords.ts';
import { ACTIVITY_THRESHOLD, capitalLossCarryforwardHighlight } from './capitalLossCarryforward.ts';
import type { DollarAdjuster } from './flowChartData.ts';

interface ResultsNoticesProps {
  readonly plan: Plan;
  readonly years: readonly YearResult[];
  readonly adj: DollarAdjuster;
}

/** What a look at the charts alone would miss. */
export function ResultsNotices({ plan, years, adj }: ResultsNoticesProps) {
  const losses = capitalLossCarryforwardHighlight(plan.household.capitalLossCarryforward, years);
  const guardrails = guardrailSentence(plan);
  return (
    <>
      {losses && (
        <Notice kind="info" action={<LearnLink {...LEARN.lossHarvesting} />}>
          Capital losses can lower your taxes from {losses.year} on.{' '}
          {lossesLeftSentence(losses, adj)}
        </Notice>
      )}
      {guardrails && (
        <Notice kind="info" action={<LearnLink {...LEARN.riskBasedGuardrails} />}>
          {guardrails}
        </Notice>
      )}
    </>
  );
}

function lossesLeftSentence(
  { year, capitalLossCarryforwardRemaining: left }: YearResult,
  adj: DollarAdjuster,
): string {
  return left > ACTIVITY_THRESHOLD
    ? `After that year, ${fmtMoney(adj(year, left))} of them is left to use.`
    : 'That year uses them up.';
}

function guardrailSentence(plan: Plan): string | null {
  const thresholds = guardrailThresholdDollars(plan);
  if (thresholds === null) return null;
  if (thresholds.status === 'unsolved') {
    return 'The guardrails of your spending policy have no dollar thresholds yet, so spending stays as planned. Solve them on the Spending page.';
  }
  if (thresholds.status === 'no-starting-portfolio') {
    return 'The guardrails of your spending policy act from the first year in which there are savings.';
  }
  const { lower, upper, acts } = thresholds;
  if (!acts) {
    return 'The guardrails of your spending policy contradict each other, so spending stays as planned. Solve them again on the Spending page.';
  }
  const cut = lower === null ? [] : [`cut when savings fall below ${fmtMoney(lower)}`];
  const raise = upper === null ? [] : [`raised when they rise above ${fmtMoney(upper)}`];
  return `Spending is ${[...cut, ...raise].join(' and ')}, in ${startYearDollarsWord(plan)} dollars.`;
}
