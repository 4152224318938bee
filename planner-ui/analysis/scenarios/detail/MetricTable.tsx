import type { NullableScalarComparison } from '#engine/compare/figures.ts';
import { DataTable } from '../../../kit/DataTable.tsx';
import styles from './MetricTable.module.css';
import { formatMetricValue, formatScenarioDelta, type MetricFormat } from './metricFormats.ts';

export interface MetricRow {
  readonly label: string;
  /** Null while it is being computed. */
  readonly compared: NullableScalarComparison | null;
  /** An amount of money by default. */
  readonly format?: MetricFormat;
}

interface MetricTableProps {
  readonly caption: string;
  /** Says in which dollars the figures are, or what they measure. */
  readonly basis: string;
  readonly rows: readonly MetricRow[];
}

/** Shows figures of the plan beside those of the scenario. */
export function MetricTable({ caption, basis, rows }: MetricTableProps) {
  return (
    <div className={styles['metrics']}>
      <h4>
        {caption} <span className={styles['basis']}>({basis})</span>
      </h4>
      <DataTable
        grow
        quiet
        label={`${caption} (${basis})`}
        regionLabel={caption}
        columns={[
          { title: 'Metric', isText: true, cell: ({ label }) => label },
          ...COMPARED_COLUMNS,
        ]}
        rows={rows}
        rowKey={({ label }) => label}
      />
    </div>
  );
}

const figure =
  (side: 'baseline' | 'proposal') =>
  ({ compared, format = 'money' }: Omit<MetricRow, 'label'>): string =>
    compared ? formatMetricValue(compared[side], format) : '…';

/** The columns after the name of a figure, for tables that compare a figure of both plans. */
export const COMPARED_COLUMNS = [
  { title: 'Baseline', cell: figure('baseline') },
  { title: 'Proposal', cell: figure('proposal') },
  {
    title: 'Change',
    cell: ({ compared, format = 'money' }: Omit<MetricRow, 'label'>): string =>
      compared ? formatScenarioDelta(compared.delta, format) : '…',
  },
];
