import { csvTable } from './csv.ts';
import type { ChartDataRow, ReportBlocks, YearLedgerRow } from './reportModelTypes.ts';

const REPORT_CHART_CATEGORIES = [
  'cash',
  'taxable',
  'equityComp',
  'traditional',
  'roth',
  'hsa',
] as const satisfies readonly (keyof ChartDataRow)[];

/** The balances at each year's end, beside what came in and went out. */
export function chartDataCsv({ rows }: ReportBlocks['chart-data']): string {
  const heads: (keyof ChartDataRow)[] = [
    'year',
    ...REPORT_CHART_CATEGORIES,
    'income',
    'spendingPlusTax',
  ];
  if (rows.some((row) => row.unassignedCash !== undefined)) heads.push('unassignedCash');
  return csvTable(
    heads,
    rows.map((row) => heads.map((head) => row[head] ?? 0)),
  );
}

const LEDGER_HEADS: readonly (keyof YearLedgerRow)[] = [
  'year',
  'income',
  'expenses',
  'contributions',
  'rmd',
  'rothConversion',
  'taxAndPenalties',
  'magi',
  'withdrawals',
  'investable',
  'netWorth',
];

export function yearLedgerCsv({ rows }: ReportBlocks['year-ledger']): string {
  return csvTable(
    LEDGER_HEADS,
    rows.map((row) => LEDGER_HEADS.map((head) => row[head])),
  );
}
