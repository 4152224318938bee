import type { AnnualComparisonRow } from '#engine/compare/annualRows.ts';
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import { amountOrNone, changeOrNone } from './meetingFormats.ts';

interface IncomeTableProps {
  readonly caption: string;
  readonly rows: readonly AnnualComparisonRow[];
}

/**
 * Compares the income of both plans in the given years, and shows the proposal's spending and
 * taxes.
 */
export function IncomeTable({ caption, rows }: IncomeTableProps) {
  return (
    <DataTable
      grow
      dense
      label={caption}
      columns={[
        { title: 'Year', cell: ({ year }: AnnualComparisonRow) => year },
        { title: 'Baseline income', cell: ({ values }) => amountOrNone(values.income.baseline) },
        { title: 'Proposal income', cell: ({ values }) => amountOrNone(values.income.proposal) },
        { title: 'Income change', cell: ({ values }) => changeOrNone(values.income) },
        {
          title: 'Proposal funded spending',
          cell: ({ values }) => amountOrNone(values.spendingFunded.proposal),
        },
        { title: 'Proposal tax', cell: ({ values }) => amountOrNone(values.tax.proposal) },
      ]}
      rows={rows}
      rowKey={({ year }) => year}
    />
  );
}
