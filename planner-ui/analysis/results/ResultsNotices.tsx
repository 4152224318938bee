import { formatYearRuns } from '#engine/foundation/yearLists.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { Notice } from '../../kit/Notice.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { guardrailSentence } from '../monte-carlo/marketTexts.ts';
import { ACTIVITY_THRESHOLD, capitalLossCarryforwardHighlight } from './capitalLossCarryforward.ts';
import type { DollarAdjuster } from './dollarAdjuster.ts';

interface ResultsNoticesProps {
  readonly plan: Plan;
  readonly years: readonly YearResult[];
  readonly adj: DollarAdjuster;
}

/** Notices about penalties, carried-forward losses and guardrails, which the charts do not show. */
export function ResultsNotices({ plan, years, adj }: ResultsNoticesProps) {
  const losses = capitalLossCarryforwardHighlight(plan.household.capitalLossCarryforward, years);
  const guardrails = guardrailSentence(plan);
  const penalized = years.filter((year) => earlyPenalties(year) >= 1);
  const penalties = penalized.reduce((sum, year) => sum + adj(year.year, earlyPenalties(year)), 0);
  return (
    <>
      {penalized.length > 0 && (
        <Notice
          kind="warn"
          action={<LearnLink slug="rule-of-55-and-72t" label="Learn how to avoid them" />}
        >
          Penalties on early withdrawals come to {fmtMoney(penalties)} in{' '}
          {formatYearRuns(penalized.map(({ year }) => year))}.
        </Notice>
      )}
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

const earlyPenalties = ({ penalties, rmdShortfallExciseTax }: YearResult): number =>
  penalties - rmdShortfallExciseTax;

function lossesLeftSentence(
  { year, capitalLossCarryforwardRemaining: left }: YearResult,
  adj: DollarAdjuster,
): string {
  return left > ACTIVITY_THRESHOLD
    ? `After that year, ${fmtMoney(adj(year, left))} of them is left to use.`
    : 'That year uses them up.';
}
