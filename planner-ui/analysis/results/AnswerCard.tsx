import type { ReactNode } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { type DollarMode, toTodayDollars } from '#engine/projection/dollarBasis.ts';
import { moneyLasts } from '#engine/projection/moneyLasts.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { spendingWithTaxAndPenalties, taxAndPenalties } from '#engine/projection/yearFigures.ts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { moneyLastsValue } from '#report-model/moneyLastsValue.ts';
import {
  type McSuccessRateState,
  successBand,
  useMcSuccessRateState,
} from '../../headline/successRate.ts';
import { Card } from '../../kit/Card.tsx';
import { startYearDollarsWord } from '../../planFields/startYearWords.ts';
import type { DollarAdjuster } from './flowChartData.ts';
import styles from './ResultsPage.module.css';
import { floorYear } from './resultsFacts.ts';

interface AnswerCardProps {
  readonly plan: Plan;
  readonly view: PlanProjection;
  readonly adj: DollarAdjuster;
  readonly dollars: DollarMode;
  readonly dollarsToggle: ReactNode;
}

/** The question that people come with, answered in a few sentences. */
export function AnswerCard({ plan, view, adj, dollars, dollarsToggle }: AnswerCardProps) {
  const markets = useMcSuccessRateState(plan, true);
  return (
    <Card title={lastingSentence(view)} action={dollarsToggle}>
      <p>
        {shortfallSentences(view, adj)}
        {leftoverSentence(view, adj)} {dollarsSentence(plan, view, dollars)}
      </p>
      <p className={styles['markets']}>With steady markets, that is. {marketsSentence(markets)}</p>
    </Card>
  );
}

function lastingSentence({ result, startYear }: PlanProjection): string {
  const lasts = moneyLasts(result);
  if (lasts.depletionYear === null) return `The money lasts through ${lasts.endYear}`;
  const verb = lasts.lastFundedYear < startYear ? 'is' : 'lasts';
  return `The money ${verb} ${moneyLastsValue(lasts, startYear)}`;
}

function shortfallSentences(view: PlanProjection, adj: DollarAdjuster): string {
  const { years, depletionYear } = view.result;
  const short = years.find(({ year }) => year === depletionYear);
  const after = floorYear(view);
  if (!short || !after) return '';
  const missing = fmtMoney(adj(short.year, short.shortfall));
  const income = fmtMoney(adj(after.year, after.incomes.total));
  const spending = fmtMoney(adj(after.year, spendingWithTaxAndPenalties(after)));
  return `In ${short.year}, ${missing} of the year's expenses and taxes cannot be paid. In ${after.year}, an income of ${income} stands against expenses and taxes of ${spending}. `;
}

function leftoverSentence({ result }: PlanProjection, adj: DollarAdjuster): string {
  const { endYear, endingNetWorth, years } = result;
  const left = adj(endYear, endingNetWorth);
  const taxes = years.reduce((sum, year) => sum + adj(year.year, taxAndPenalties(year)), 0);
  return `At the end, a net worth of ${fmtMoneyCompact(left)} is left. Taxes and penalties take ${fmtMoneyCompact(taxes)} over all the years.`;
}

function dollarsSentence(plan: Plan, { result, basis }: PlanProjection, dollars: DollarMode) {
  const startYearDollars = `${startYearDollarsWord(plan)} dollars`;
  if (dollars === 'today') return `All amounts are in ${startYearDollars}.`;
  const left = toTodayDollars(basis, result.endYear, result.endingNetWorth);
  return `All amounts are in each year's own dollars; what is left is worth ${fmtMoneyCompact(left)} in ${startYearDollars}.`;
}

function marketsSentence({ rate, status, pathCount }: McSuccessRateState): string {
  const paths = pathCount.toLocaleString();
  if (rate !== null) {
    return `In ${paths} varied ones, the money lasts in ${Math.round(rate * 100)}%. ${successBand(rate).verdict}`;
  }
  return status === 'failed'
    ? 'Varied ones could not be simulated.'
    : `Simulating ${paths} varied ones…`;
}
