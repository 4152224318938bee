/*
 * Turns one projected year into the model that a chart and a table draw from, or into a reason why
 * there is none. Two early exits come first: a missing cash flow, then one that did not reconcile.
 * The plan index is built only after both have passed, and the two views and the table share it.
 */
import type { Plan } from '#engine/model/plan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { buildPlanIndex } from './cashFlowLineLabels.ts';
import { applyYearCashFlowGrouping, type GroupingOptions } from './yearCashFlowGrouping.ts';
import { buildTable } from './yearCashFlowTable.ts';
import type { YearCashFlowModel } from './yearCashFlowTypes.ts';
import { buildCashFlowView, buildTransfersView } from './yearCashFlowViews.ts';

/**
 * Prepares a year's cash flow for chart and table. `unavailable` if the cash flow did not
 * reconcile, or if the projection did not record it.
 */
export function buildYearCashFlowSankey(
  plan: Plan,
  { year, cashFlow }: YearResult,
  options: GroupingOptions = {},
): YearCashFlowModel {
  if (!cashFlow) {
    return {
      kind: 'unavailable',
      year,
      unavailableReason: 'notCaptured',
      reasonCodes: [],
      diagnostics: [],
    };
  }
  const { reconciliation } = cashFlow;
  if (reconciliation.status === 'notReconciled') {
    const { reasonCodes, diagnostics } = reconciliation;
    return {
      kind: 'unavailable',
      year,
      unavailableReason: 'notReconciled',
      reasonCodes,
      diagnostics,
    };
  }
  const index = buildPlanIndex(plan);
  // Grouping applies to the cash flow view alone. The transfers and the table keep their lines one
  // by one.
  return {
    kind: 'ready',
    year,
    showAll: options.showAll === true,
    views: {
      cashFlow: applyYearCashFlowGrouping(buildCashFlowView(index, cashFlow), options),
      transfers: buildTransfersView(index, cashFlow),
    },
    table: buildTable(index, cashFlow),
    reconciliation,
  };
}
