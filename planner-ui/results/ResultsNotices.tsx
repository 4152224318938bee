import type { Plan } from '#engine/model/plan.ts';
import { guardrailThresholdDollars } from '#engine/montecarlo/guardrailThresholds.ts';
import type { YearFigures } from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { fmtMoney } from '../explain/moneyFormats.ts';
import { formatYearRuns } from '../explain/yearLists.ts';
import { Notice } from '../kit/Notice.tsx';
import { LearnLink } from '../learn/LearnLink.tsx';
import { LEARN } from '../learn/learnLinks.ts';
import { capitalLossCarryforwardHighlight } from './capitalLossCarryforward.ts';
import type { DollarAdjuster } from './flowChartData.ts';
import { ACA_CREDIT_MARKER, ACA_CREDIT_MARKER_EXPLAINER } from './ledgerTexts.ts';
import styles from './ResultsPage.module.css';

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
          Losses from earlier years lower your taxes from {losses.year} on:{' '}
          {fmtMoney(adj(losses.year, losses.capitalLossCarryforwardRemaining))} is left to use after
          that year.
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

function guardrailSentence(plan: Plan): string | null {
  const thresholds = guardrailThresholdDollars(plan);
  if (thresholds === null) return null;
  if (thresholds.status === 'unsolved') {
    return 'The guardrails of your spending policy are not set yet, so nothing is cut or raised. Set them on the Spending page.';
  }
  if (thresholds.status === 'no-starting-portfolio') {
    return 'The guardrails of your spending policy have no savings to measure against, so nothing is cut or raised.';
  }
  const { lower, upper, acts } = thresholds;
  if (!acts) {
    return 'The guardrails of your spending policy contradict each other, so nothing is cut or raised. Set them again on the Spending page.';
  }
  const cut = lower === null ? [] : [`cut when savings fall below ${fmtMoney(lower)}`];
  const raise = upper === null ? [] : [`raised when they pass ${fmtMoney(upper)}`];
  return `Spending is ${[...cut, ...raise].join(', and ')}, both in dollars of the plan's start.`;
}

/** Explains the mark that the ledger sets on years with a premium tax credit. */
export function CreditLegend({ figures }: { readonly figures: readonly YearFigures[] }) {
  if (!figures.some(({ premiumTaxCreditYear }) => premiumTaxCreditYear)) return null;
  const projected = figures
    .filter((year) => year.premiumTaxCreditOnProjectedIncomeTax)
    .map(({ year }) => year);
  return (
    <p className={styles['note']}>
      {ACA_CREDIT_MARKER} {ACA_CREDIT_MARKER_EXPLAINER}
      {projected.length > 0 &&
        ` For ${formatYearRuns(projected)}, the credit rests on projected tax brackets.`}
    </p>
  );
}
