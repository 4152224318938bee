import { useMemo } from 'react';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { type Column, DataTable } from '../../../kit/DataTable.tsx';
import { StatusPill } from '../../../kit/StatusPill.tsx';
import type { DollarAdjuster } from '../dollarAdjuster.ts';
import styles from './CashFlowLinesTable.module.css';
import type { YearCashFlowTableRow } from './yearCashFlowTypes.ts';

const VIEW_LABELS: Readonly<Record<YearCashFlowTableRow['view'], string>> = {
  cashFlow: 'Cash flow',
  transfers: 'Transfers',
  postSolve: 'Post-solve',
  taxCharacter: 'Tax character',
};

const PENALTY_CLASS_LABELS = {
  traditionalEarly: 'Traditional early',
  hsaNonMedical: 'HSA nonmedical',
  rothEarly: 'Roth early',
} as const;

interface CashFlowLinesTableProps {
  readonly year: number;
  /** Names the dollars that the amounts are in, such as "nominal dollars". */
  readonly mode: string;
  readonly rows: readonly YearCashFlowTableRow[];
  readonly displayAmount: DollarAdjuster;
}

/** Lists every line of the year, including those that the chart does not show. */
export function CashFlowLinesTable({ year, mode, rows, displayAmount }: CashFlowLinesTableProps) {
  const columns = useMemo(() => columnsFor(year, displayAmount), [year, displayAmount]);
  return (
    <div className={styles['lines']}>
      <DataTable
        dense
        label={`Cash-flow lines for ${year} (${mode})`}
        regionLabel={`Cash-flow lines for ${year}`}
        columns={columns}
        rows={rows}
        rowKey={({ id }) => id}
      />
    </div>
  );
}

function columnsFor(
  year: number,
  displayAmount: DollarAdjuster,
): readonly Column<YearCashFlowTableRow>[] {
  const money = (planDollars: number | null) =>
    planDollars === null ? '' : fmtMoney(displayAmount(year, planDollars));
  return [
    {
      title: 'Label',
      isText: true,
      cell: ({ id, label, unresolved }) => (
        <span data-line={id} data-unresolved={unresolved || undefined}>
          {label} {unresolved && <StatusPill tone="warn">Unresolved</StatusPill>}
        </span>
      ),
    },
    { title: 'View', isText: true, cell: ({ view }) => VIEW_LABELS[view] },
    {
      title: 'Kind',
      isText: true,
      cell: ({ kind }) => <span className={styles['kind']}>{kind}</span>,
    },
    { title: 'Entities', isText: true, cell: ({ entityLabels }) => entityLabels.join('; ') },
    { title: 'From', isText: true, cell: ({ sourceLabel }) => sourceLabel },
    { title: 'To', isText: true, cell: ({ targetLabel }) => targetLabel },
    { title: 'Amount', cell: (row) => money(row.amountPlanDollars) },
    { title: 'Requested', cell: (row) => money(row.requestedPlanDollars) },
    { title: 'Funded', cell: (row) => money(row.fundedPlanDollars) },
    { title: 'Unfunded', cell: (row) => money(row.unfundedPlanDollars) },
    { title: 'Debit', cell: (row) => money(row.debitPlanDollars) },
    { title: 'Credit', cell: (row) => money(row.creditPlanDollars) },
    {
      title: 'Penalty',
      isText: true,
      cell: ({ penaltyClass }) => (penaltyClass ? PENALTY_CLASS_LABELS[penaltyClass] : ''),
    },
    {
      title: 'Tax character',
      isText: true,
      cell: ({ taxCharacter }) =>
        taxCharacter
          .map(({ kind, amountPlanDollars }) => `${kind} ${money(amountPlanDollars)}`)
          .join('; '),
    },
    {
      title: 'Lineage',
      isText: true,
      cell: ({ lineageNotes }) =>
        lineageNotes
          .map(({ relationship, lineId, lineLabel }) => `${relationship} → ${lineLabel ?? lineId}`)
          .join('; '),
    },
  ];
}
