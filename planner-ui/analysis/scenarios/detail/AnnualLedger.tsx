import type { AnnualComparisonRow } from '#engine/compare/annualRows.ts';
import { DataTable } from '../../../kit/DataTable.tsx';
import { Fold } from '../../../kit/Fold.tsx';
import { COMPARED_COLUMNS } from './MetricTable.tsx';
import { ANNUAL_METRICS, metricRows } from './metricRows.ts';

interface AnnualLedgerProps {
  readonly annual: readonly AnnualComparisonRow[];
}

/**
 * Compares the plans year by year. Each row names its year, because a heading for the year would
 * soon scroll out of sight.
 */
export function AnnualLedgerComparison({ annual }: AnnualLedgerProps) {
  return (
    <Fold isLate title={`Annual ledger comparison (${annual.length} years)`}>
      <Ledger annual={annual} />
    </Fold>
  );
}

function Ledger({ annual }: AnnualLedgerProps) {
  const rows = annual.flatMap(({ year, values }) =>
    metricRows(ANNUAL_METRICS, values).map((row) => ({ year, ...row })),
  );
  return (
    <DataTable
      dense
      label="Annual ledger (nominal dollars; IRMAA tier is a count)"
      regionLabel="Annual ledger comparison"
      columns={[
        { title: 'Year', cell: ({ year }) => year },
        { title: 'Metric', isText: true, cell: ({ label }) => label },
        ...COMPARED_COLUMNS,
      ]}
      rows={rows}
      rowKey={({ year, label }) => `${year} ${label}`}
    />
  );
}
