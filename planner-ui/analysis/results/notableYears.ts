import { type ExpenseSeries, spentOnSeries } from '#engine/projection/annualPass/yearExpenses.ts';
import { toTodayDollars } from '#engine/projection/dollarBasis.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { spendingWithTaxAndPenalties, taxAndPenalties } from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';

// Finds the hardest year and the one with the highest tax. Amounts are compared in today's dollars,
// whichever dollars the page shows.

/** Smaller amounts are rounding errors. */
const NEEDED_FROM = 0.5;
/**
 * The first year whose need is at least this share of the highest need counts as the hardest,
 * because it is the first to worry about.
 */
const NEARLY_HIGHEST = 0.9;
/**
 * The cost that exceeds its usual amount most is named as the cause of a hard year, if it does so
 * by more than this share of the year's need.
 */
const NOTABLE_SHARE = 0.1;

export interface HardestYear {
  readonly year: YearResult;
  /** The cost that makes the year hard. Null if no cost stands out. */
  readonly cause: { readonly name: string; readonly amount: number } | null;
}

/**
 * Returns the first year with about the highest need, among those that draw on savings. Null if
 * income covers every year, or if no living expenses are entered yet.
 */
export function hardestYear({ result, basis }: PlanProjection): HardestYear | null {
  const today = (year: YearResult, amount: number) => toTodayDollars(basis, year.year, amount);
  const needOf = (year: YearResult) => today(year, spendingWithTaxAndPenalties(year));
  if (result.years.every(({ expenses }) => spentOnSeries('base', expenses) === 0)) return null;
  const needy = result.years.filter(({ netPortfolioNeed }) => netPortfolioNeed > NEEDED_FROM);
  const highest = Math.max(...needy.map(needOf));
  const year = needy.find((one) => needOf(one) >= NEARLY_HIGHEST * highest);
  if (!year) return null;
  const causes = COSTS.map(({ name, amountOf }) => {
    const usual = medianOf(result.years.map((one) => today(one, amountOf(one))));
    const amount = amountOf(year);
    return { name, amount, above: today(year, amount) - usual };
  });
  const cause = causes.reduce((most, one) => (one.above > most.above ? one : most));
  return { year, cause: cause.above > NOTABLE_SHARE * needOf(year) ? cause : null };
}

/**
 * The year in which tax and penalties together are highest, in today's dollars. Null if neither is
 * ever due.
 */
export function highestTaxYear({ result, basis }: PlanProjection): YearResult | null {
  const taxOf = (year: YearResult) => toTodayDollars(basis, year.year, taxAndPenalties(year));
  const highest = Math.max(...result.years.map(taxOf));
  return highest > NEEDED_FROM
    ? (result.years.find((year) => taxOf(year) === highest) ?? null)
    : null;
}

const COST_NAMES: Readonly<Record<ExpenseSeries, string>> = {
  base: 'everyday life',
  healthcare: 'healthcare',
  property: 'the home',
  debt: 'debts',
  insurance: 'insurance',
  care: 'care',
  goals: 'one-time goals',
};

const COSTS = [
  ...Object.entries(COST_NAMES).map(([series, name]) => ({
    name,
    amountOf: ({ expenses }: YearResult) => spentOnSeries(series as ExpenseSeries, expenses),
  })),
  { name: 'tax', amountOf: taxAndPenalties },
];

function medianOf(amounts: readonly number[]): number {
  const sorted = amounts.toSorted((a, b) => a - b);
  const middle = (sorted.length - 1) / 2;
  return ((sorted[Math.floor(middle)] ?? 0) + (sorted[Math.ceil(middle)] ?? 0)) / 2;
}
