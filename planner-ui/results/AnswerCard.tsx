import type { Plan } from '#engine/model/plan.ts';
import { moneyLasts } from '#engine/projection/compare/moneyLasts.ts';
import { toTodayDollars } from '#engine/projection/dollarBasis.ts';
import { isPlanIncomplete } from '#engine/projection/isPlanIncomplete.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { startYearDollarsWord } from '../editor/fields/startYearWords.ts';
import { fmtMoney, fmtMoneyCompact } from '../explain/moneyFormats.ts';
import { moneyLastsValue } from '../explain/moneyLastsValue.ts';
import { successBand, useMcSuccessRateState } from '../headline/successRate.ts';
import { Card } from '../kit/Card.tsx';
import styles from './ResultsPage.module.css';
import { floorYear } from './resultsFacts.ts';

interface AnswerCardProps {
  readonly plan: Plan;
  readonly view: PlanProjection;
}

/** The question that people come with, answered in a few sentences. */
export function AnswerCard({ plan, view }: AnswerCardProps) {
  const { rate, pathCount } = useMcSuccessRateState(plan, !isPlanIncomplete(plan));
  const { depletionYear, endYear } = moneyLasts(view.result);
  const title =
    depletionYear === null
      ? `The money lasts through ${endYear}`
      : `The money lasts ${moneyLastsValue(moneyLasts(view.result), view.startYear)}`;
  return (
    <Card title={title}>
      <p>
        {depletionYear === null
          ? leftoverSentence(plan, view)
          : shortfallSentence(plan, view, depletionYear)}
      </p>
      {rate !== null && (
        <p className={styles['note']}>
          That is with steady markets. The money lasted in {Math.round(rate * 100)}% of{' '}
          {pathCount.toLocaleString()} varied ones. {successBand(rate).verdict}
        </p>
      )}
    </Card>
  );
}

function leftoverSentence(plan: Plan, { result, summary, basis }: PlanProjection): string {
  const { endYear, endingNetWorth, years } = result;
  if (years.length === 0) return 'There is no year to project.';
  const left = fmtMoneyCompact(toTodayDollars(basis, endYear, endingNetWorth));
  const taxes = fmtMoneyCompact(summary.lifetimeTaxesAndPenalties);
  return `At the end, ${left} is left in ${startYearDollarsWord(plan)} dollars. Taxes and penalties take ${taxes} over all the years.`;
}

function shortfallSentence(plan: Plan, view: PlanProjection, depletionYear: number): string {
  const { result, basis } = view;
  const short = result.years.find(({ year }) => year === depletionYear);
  const after = floorYear(view);
  const today = (year: number, amount: number) => fmtMoney(toTodayDollars(basis, year, amount));
  const dollars = `in ${startYearDollarsWord(plan)} dollars`;
  const missing = short
    ? `In ${depletionYear}, ${today(depletionYear, short.shortfall)} of what you planned to spend is not covered. `
    : '';
  if (!after) return missing;
  const income = today(after.year, after.incomes.total);
  const spending = today(after.year, after.expenses.total);
  return `${missing}In ${after.year}, an income of ${income} a year stands against expenses of ${spending}, ${dollars}.`;
}
