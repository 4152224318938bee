import type { Plan } from '#engine/model/plan.ts';
import { type ExpenseSeries, spentOnSeries } from '#engine/projection/annualPass/yearExpenses.ts';
import { type DollarMode, todayForDisplay } from '#engine/projection/dollarBasis.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import {
  balancesByCategory,
  hasUnassignedCash,
  spendingWithTaxAndPenalties,
  taxAndPenalties,
} from '#engine/projection/yearFigures.ts';
import type { ChartSeries } from '../../charts/ChartFrame.tsx';
import { dataColor } from '../../charts/chartStyle.ts';
import {
  ACCOUNT_CATEGORIES,
  ACCOUNT_CATEGORY_COLOR,
  ACCOUNT_CATEGORY_LABEL,
  UNASSIGNED_CASH_COLOR,
  UNASSIGNED_CASH_KEY,
  UNASSIGNED_CASH_LABEL,
} from '../../explain/accountCategories.ts';
import { dollarAdjuster } from './dollarAdjuster.ts';
import { SHORTFALL_FROM } from './resultsFacts.ts';

// The functions in this file return the rows of charts, one for each projected year.

export const BALANCE_CATEGORIES: readonly ChartSeries[] = [
  ...ACCOUNT_CATEGORIES.map((key) => ({
    key,
    label: ACCOUNT_CATEGORY_LABEL[key],
    color: ACCOUNT_CATEGORY_COLOR[key],
  })),
  { key: UNASSIGNED_CASH_KEY, label: UNASSIGNED_CASH_LABEL, color: UNASSIGNED_CASH_COLOR },
];

export function buildResultsRows(
  { result, summary, basis }: PlanProjection,
  plan: Plan,
  mode: DollarMode,
) {
  const adjust = dollarAdjuster(basis, mode);
  return result.years.map((projected) => {
    const { year } = projected;
    const balances = Object.entries(balancesByCategory(plan, projected)).map(
      ([category, balance]) => [category, adjust(year, balance)] as const,
    );
    return {
      year,
      ...Object.fromEntries(balances),
      [UNASSIGNED_CASH_KEY]: hasUnassignedCash(projected)
        ? adjust(year, projected.unassignedCash)
        : 0,
      income: adjust(year, projected.incomes.total),
      spending: adjust(year, spendingWithTaxAndPenalties(projected)),
      tax: adjust(year, projected.tax),
      magi: adjust(year, projected.magi),
      shortfall: adjust(year, projected.shortfall),
      investable: adjust(year, projected.investableTotal),
      // `fiNumber` is in dollars of the plan's first year.
      fiTarget:
        summary.fiNumber === null ? null : todayForDisplay(basis, mode, year, summary.fiNumber),
    };
  });
}

export const INCOME_SOURCES: readonly ChartSeries[] = [
  { key: 'wages', label: 'Wages', color: dataColor(2) },
  { key: 'socialSecurity', label: 'Social Security', color: dataColor(1) },
  { key: 'pension', label: 'Pension', color: dataColor(3) },
  { key: 'annuity', label: 'Annuity', color: dataColor(4) },
  { key: 'tipsLadder', label: 'TIPS ladder', color: dataColor(8) },
  { key: 'recurring', label: 'Other recurring', color: dataColor(5) },
  { key: 'oneTime', label: 'One-time', color: dataColor(6) },
  { key: 'taxableYield', label: 'Brokerage yield', color: dataColor(7) },
  { key: 'taxExemptInterest', label: 'Tax-exempt interest', color: dataColor('muted') },
];

export function buildIncomeRows({ result, basis }: PlanProjection, mode: DollarMode) {
  const adjust = dollarAdjuster(basis, mode);
  return result.years.map(({ year, incomes }) => ({
    year,
    wages: adjust(year, incomes.wages),
    socialSecurity: adjust(year, incomes.socialSecurity),
    pension: adjust(year, incomes.pension),
    annuity: adjust(year, incomes.annuity),
    tipsLadder: adjust(year, incomes.tipsLadder),
    recurring: adjust(year, incomes.recurring),
    oneTime: adjust(year, incomes.oneTime),
    taxableYield: adjust(year, incomes.taxableYield),
    taxExemptInterest: adjust(year, incomes.taxExemptInterest),
  }));
}

/** The parts of a bar from the bottom up. */
export const FUNDING_SOURCES: readonly ChartSeries[] = [
  ...INCOME_SOURCES,
  {
    key: 'withdrawals',
    label: 'From savings',
    color: 'color-mix(in srgb, var(--ink-soft) 72%, var(--card))',
  },
  {
    key: 'property',
    label: 'From a sale or reverse mortgage',
    color: 'color-mix(in srgb, var(--ink-soft) 36%, var(--card))',
  },
  { key: 'unpaid', label: 'Cannot be paid', color: 'var(--bad)', hatched: true },
];

/**
 * Returns for each year the income by source, what savings add, what is needed, and what of that
 * cannot be paid. `property` is the part that the sale of a property and reverse mortgages pay.
 */
export function buildFundingRows(view: PlanProjection, mode: DollarMode) {
  const adjust = dollarAdjuster(view.basis, mode);
  const incomes = buildIncomeRows(view, mode);
  return view.result.years.map((projected, index) => {
    const { year, shortfall } = projected;
    const withdrawals = adjust(year, projected.withdrawals.total);
    const needed = adjust(year, spendingWithTaxAndPenalties(projected));
    const available = adjust(year, projected.incomes.total) + withdrawals;
    const missing = Math.max(0, needed - available);
    const unpaid = shortfall > SHORTFALL_FROM ? Math.min(missing, adjust(year, shortfall)) : 0;
    return {
      ...incomes[index],
      year,
      withdrawals,
      available,
      needed,
      property: missing - unpaid,
      unpaid,
    };
  });
}

const EXPENSE_SERIES: Readonly<Record<ExpenseSeries, Omit<ChartSeries, 'key'>>> = {
  base: { label: 'Baseline living', color: dataColor(1) },
  healthcare: { label: 'Healthcare', color: dataColor(2) },
  property: { label: 'Property tax + insurance', color: dataColor(3) },
  debt: { label: 'Debt payments', color: dataColor(4) },
  insurance: { label: 'Insurance premiums', color: dataColor(5) },
  care: { label: 'Long-term care (net)', color: dataColor(6) },
  goals: { label: 'One-time goals', color: dataColor(8) },
};
const EXPENSE_KEYS = Object.keys(EXPENSE_SERIES) as ExpenseSeries[];

export const EXPENSE_CATEGORIES: readonly ChartSeries[] = [
  ...EXPENSE_KEYS.map((key) => ({ key, ...EXPENSE_SERIES[key] })),
  { key: 'taxes', label: 'Tax + penalties', color: dataColor('muted') },
];

export function buildExpenseRows({ result, basis }: PlanProjection, mode: DollarMode) {
  const adjust = dollarAdjuster(basis, mode);
  return result.years.map((projected) => {
    const { year, expenses } = projected;
    const spent = EXPENSE_KEYS.map(
      (key) => [key, adjust(year, spentOnSeries(key, expenses))] as const,
    );
    return {
      year,
      ...Object.fromEntries(spent),
      taxes: adjust(year, taxAndPenalties(projected)),
    };
  });
}
