/**
 * A year's expenses without taxes, in the order in which they are added up and published. The sums,
 * the chart of spending and the ledger's CSV file follow from this table. Kinds of one series are
 * one part of the chart.
 */
export const EXPENSE_KINDS = {
  baseSpending: { sign: 1, series: 'base', column: 'baseSpending' },
  oneTimeGoals: { sign: 1, series: 'goals', column: 'goals' },
  debtService: { sign: 1, series: 'debt', column: 'debtService' },
  propertyCosts: { sign: 1, series: 'property', column: 'propertyCosts' },
  healthcare: { sign: 1, series: 'healthcare', column: 'healthcare' },
  insurancePremiums: { sign: 1, series: 'insurance', column: 'insurancePremiums' },
  careCost: { sign: 1, series: 'care', column: 'careCost' },
  /** What policies pay towards care. */
  ltcBenefit: { sign: -1, series: 'care', column: 'ltcBenefit' },
} as const;

export type ExpenseKind = keyof typeof EXPENSE_KINDS;
export type ExpenseSeries = (typeof EXPENSE_KINDS)[ExpenseKind]['series'];

/** Costs that are due whatever the household wishes for. */
export type SystemCosts = Readonly<
  Record<Exclude<ExpenseKind, 'baseSpending' | 'oneTimeGoals'>, number>
>;

export interface YearExpenses extends Record<ExpenseKind, number> {
  requiredSpending: number;
  targetSpending: number;
  idealSpending: number;
  excessSpending: number;
  /** Includes what the guardrails held back, and the goals that were given up. */
  intendedSpending: number;
  /**
   * Below 1, the guardrails cut discretionary spending to this part. Above 1, they allow spending
   * above the target.
   */
  guardrailFactor: number;
  total: number;
}

const KINDS = Object.keys(EXPENSE_KINDS) as ExpenseKind[];

export function sumOfExpenses(
  amounts: Readonly<Partial<Record<ExpenseKind, number>>>,
  kinds: readonly ExpenseKind[] = KINDS,
): number {
  let sum = 0;
  for (const kind of kinds) sum += EXPENSE_KINDS[kind].sign * (amounts[kind] ?? 0);
  return sum;
}

/** The sum of all expenses of one series. Benefits never take it below 0. */
export function spentOnSeries(series: ExpenseSeries, expenses: Readonly<YearExpenses>): number {
  const kinds = KINDS.filter((kind) => EXPENSE_KINDS[kind].series === series);
  return Math.max(0, sumOfExpenses(expenses, kinds));
}

export const NO_EXPENSES: Readonly<YearExpenses> = {
  ...(Object.fromEntries(KINDS.map((kind) => [kind, 0])) as Record<ExpenseKind, number>),
  requiredSpending: 0,
  targetSpending: 0,
  idealSpending: 0,
  excessSpending: 0,
  intendedSpending: 0,
  guardrailFactor: 1,
  total: 0,
};
