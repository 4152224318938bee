import { accountWorth } from './accountWorth.ts';
import { csvTable } from './csv.ts';
import type { ReportBlocks } from './reportBlocks.ts';
import { YEAR_LEDGER_COLUMNS } from './yearLedger.ts';

type ChartDataRow = ReportBlocks['chart-data']['rows'][number];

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

export function yearLedgerCsv({ rows }: ReportBlocks['year-ledger']): string {
  const heads = ['year', ...YEAR_LEDGER_COLUMNS.map(({ name }) => name)] as const;
  return csvTable(
    heads,
    rows.map((row) => heads.map((head) => row[head])),
  );
}

/**
 * What the accounts of the household hold or owe. Debts are below zero, so that the column can be
 * added up.
 */
export function accountsCsv({ rows }: ReportBlocks['accounts']): string {
  return csvTable(
    ['name', 'type', 'owner', 'balance', 'annualReturnPct'],
    rows.map((row) => [row.name, row.typeLabel, row.owner, accountWorth(row), row.annualReturnPct]),
  );
}
