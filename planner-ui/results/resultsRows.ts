/*
 * Flattens a plan projection into chart rows and lists the series that can be drawn from them. The
 * key of a series is the name of a property in the matching rows, so a list and its row builder
 * have to change together. The builders share one pattern: they fix the dollar mode once through
 * dollarAdjuster, then pass the nominal amounts of a year through it along with that year. Nothing
 * is kept between calls, so a change of mode means building the rows again.
 */
import type { Plan } from '#engine/model/plan.ts';
import {
  type DollarMode,
  nominalForDisplay,
  todayForDisplay,
} from '#engine/projection/dollarBasis.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import {
  balancesByCategory,
  hasUnassignedCash,
  netCareCost,
  spendingWithTaxAndPenalties,
  taxAndPenalties,
} from '#engine/projection/yearFigures.ts';
import {
  ACCOUNT_CATEGORIES,
  ACCOUNT_CATEGORY_COLOR,
  ACCOUNT_CATEGORY_LABEL,
  UNASSIGNED_CASH_COLOR,
  UNASSIGNED_CASH_KEY,
  UNASSIGNED_CASH_LABEL,
} from '../explain/accountCategories.ts';
import type { ChartSeries } from '../kit/ChartFrame.tsx';
import { dataColor } from '../kit/chartStyle.ts';
import type { DollarAdjuster } from './flowChartData.ts';

// The rows of the charts, one for each projected year.

export function dollarAdjuster(basis: PlanProjection['basis'], mode: DollarMode): DollarAdjuster {
  // The basis and mode stay bound in the closure. The year must be that of the amount itself,
  // because the conversion depends on it.
  return (year, nominal) => nominalForDisplay(basis, mode, year, nominal);
}

/**
 * Unassigned cash is not an account category, so it is added by hand after them, under the same
 * key that buildResultsRows writes.
 */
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
    // The categories become properties of the row under their own names, which is how the keys of
    // BALANCE_CATEGORIES find them.
    const balances = Object.entries(balancesByCategory(plan, projected)).map(
      ([category, balance]) => [category, adjust(year, balance)] as const,
    );
    // The named properties follow the spread, so they would win over a category of the same name.
    // Unassigned cash is 0 rather than absent when there is none, which keeps the key in each row.
    // The target stays null without a FI number, so that it is not mistaken for a target of 0.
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
      // Published in the plan's first dollars.
      fiTarget:
        summary.fiNumber === null ? null : todayForDisplay(basis, mode, year, summary.fiNumber),
    };
  });
}

/**
 * The colour numbers do not follow the order of the list, so moving an entry does not change its
 * colour.
 */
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

/**
 * The fields are copied one by one, so a new kind of income shows up only after it is added both
 * here and in INCOME_SOURCES.
 */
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

export const EXPENSE_CATEGORIES: readonly ChartSeries[] = [
  { key: 'base', label: 'Baseline living', color: dataColor(1) },
  { key: 'healthcare', label: 'Healthcare', color: dataColor(2) },
  { key: 'property', label: 'Property tax + insurance', color: dataColor(3) },
  { key: 'debt', label: 'Debt payments', color: dataColor(4) },
  { key: 'insurance', label: 'Insurance premiums', color: dataColor(5) },
  { key: 'care', label: 'Long-term care (net)', color: dataColor(6) },
  { key: 'goals', label: 'One-time goals', color: dataColor(8) },
  { key: 'taxes', label: 'Tax + penalties', color: dataColor('muted') },
];

/**
 * Most keys rename a field of the expenses, such as baseSpending to base. Care and taxes are
 * worked out from the whole projected year instead, because they draw on more than one stored
 * expense figure.
 */
export function buildExpenseRows({ result, basis }: PlanProjection, mode: DollarMode) {
  const adjust = dollarAdjuster(basis, mode);
  return result.years.map((projected) => {
    const { year, expenses } = projected;
    return {
      year,
      base: adjust(year, expenses.baseSpending),
      healthcare: adjust(year, expenses.healthcare),
      property: adjust(year, expenses.propertyCosts),
      debt: adjust(year, expenses.debtService),
      insurance: adjust(year, expenses.insurancePremiums),
      care: adjust(year, netCareCost(projected)),
      goals: adjust(year, expenses.oneTimeGoals),
      taxes: adjust(year, taxAndPenalties(projected)),
    };
  });
}
