import { taxAndPenalties } from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';

interface YearLedgerColumn {
  /** The column's name in the report model and in CSV files. */
  readonly name: string;
  readonly amountOf: (year: YearResult) => number;
  /** The column's title in the web report. */
  readonly title: string;
  /** The column's title and place on the printed sheet, which has an order of its own. */
  readonly onSheet: { readonly place: number; readonly title: string };
}

/** The amounts in a report's year ledger, in the order of its CSV file. */
export const YEAR_LEDGER_COLUMNS = [
  {
    name: 'income',
    amountOf: ({ incomes }) => incomes.total,
    title: 'Income',
    onSheet: { place: 1, title: 'Income' },
  },
  {
    name: 'expenses',
    amountOf: ({ expenses }) => expenses.total,
    title: 'Expenses',
    onSheet: { place: 2, title: 'Spending' },
  },
  {
    name: 'contributions',
    amountOf: ({ contributions }) => contributions,
    title: 'Contrib.',
    onSheet: { place: 4, title: 'Saved' },
  },
  {
    name: 'rmd',
    amountOf: ({ rmd }) => rmd,
    title: 'RMD',
    onSheet: { place: 6, title: 'RMD' },
  },
  {
    name: 'rothConversion',
    amountOf: ({ rothConversion }) => rothConversion,
    title: 'Roth conv.',
    onSheet: { place: 7, title: 'Roth conv.' },
  },
  {
    name: 'taxAndPenalties',
    amountOf: taxAndPenalties,
    title: 'Tax + penalties',
    onSheet: { place: 3, title: 'Tax, penalties' },
  },
  {
    name: 'magi',
    amountOf: ({ magi }) => magi,
    title: 'MAGI',
    onSheet: { place: 8, title: 'MAGI' },
  },
  {
    name: 'withdrawals',
    amountOf: ({ withdrawals }) => withdrawals.total,
    title: 'Withdrawals',
    onSheet: { place: 5, title: 'Withdrawn' },
  },
  {
    name: 'investable',
    amountOf: ({ investableTotal }) => investableTotal,
    title: 'Investable',
    onSheet: { place: 9, title: 'Savings' },
  },
  {
    name: 'netWorth',
    amountOf: ({ netWorth }) => netWorth,
    title: 'Net worth',
    onSheet: { place: 10, title: 'Net worth' },
  },
] as const satisfies readonly YearLedgerColumn[];

export type YearLedgerAmount = (typeof YEAR_LEDGER_COLUMNS)[number]['name'];
