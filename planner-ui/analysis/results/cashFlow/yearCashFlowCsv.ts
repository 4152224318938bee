/*
 * Writes the model of one year as CSV text that ends with a line break. A model that is not ready
 * has no lines to list, so its summary row gives the reason instead. Cells are matched to columns
 * by position alone, so the column list and the rows must change together.
 */
import { csvLine } from '#report-model/csv.ts';
import type { YearCashFlowModel, YearCashFlowTableRow } from './yearCashFlowTypes.ts';

const YEAR_CASH_FLOW_DETAIL_CSV_COLUMNS = [
  'year',
  'view',
  'kind',
  'lineId',
  'sourceRef',
  'targetRef',
  'label',
  'nominalAmount',
  'requested',
  'funded',
  'unfunded',
  'debit',
  'credit',
  'penaltyClass',
  'taxCharacter',
  'lineage',
  'reconciliationStatus',
] as const;

/** One row for the year, then every line. Amounts are in the year's dollars and not rounded. */
export function serializeYearCashFlowDetailCsv(model: YearCashFlowModel): string {
  const isReady = model.kind === 'ready';
  const status = isReady ? model.reconciliation.status : model.unavailableReason;
  const { reasonCodes } = isReady ? model.reconciliation : model;
  // The summary row fills the first three and the last two of the 17 columns itself, which leaves
  // 12 blanks. Its reason codes therefore stand under 'lineage'.
  const empty = YEAR_CASH_FLOW_DETAIL_CSV_COLUMNS.slice(3, -2).map(() => '');
  const rows = isReady ? model.table : [];
  return [
    YEAR_CASH_FLOW_DETAIL_CSV_COLUMNS.join(','),
    csvLine([model.year, 'reconciliation', 'summary', ...empty, reasonCodes.join(';'), status]),
    ...rows.map((row) => csvLine([model.year, ...rowCells(row), status])),
    '',
  ].join('\n');
}

/**
 * Gives the 15 cells from 'view' to 'lineage'; the caller puts the year before them and the status
 * after them.
 */
function rowCells(row: YearCashFlowTableRow): (string | number | null)[] {
  return [
    row.view,
    row.kind,
    row.id,
    row.sourceRef,
    row.targetRef,
    row.label,
    row.amountPlanDollars,
    row.requestedPlanDollars,
    row.fundedPlanDollars,
    row.unfundedPlanDollars,
    row.debitPlanDollars,
    row.creditPlanDollars,
    row.penaltyClass,
    row.taxCharacter.map(({ kind, amountPlanDollars }) => `${kind}:${amountPlanDollars}`).join(';'),
    row.lineageNotes.map(({ relationship, lineId }) => `${relationship}>${lineId}`).join(';'),
  ];
}
