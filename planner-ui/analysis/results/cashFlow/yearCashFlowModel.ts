import type { Plan } from '#engine/model/plan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { buildPlanIndex } from './cashFlowLineLabels.ts';
import { applyYearCashFlowGrouping, type GroupingOptions } from './yearCashFlowGrouping.ts';
import { buildTable } from './yearCashFlowTable.ts';
import type { YearCashFlowModel } from './yearCashFlowTypes.ts';
import { buildCashFlowView, buildTransfersView } from './yearCashFlowViews.ts';

/** Where the money of a year came from and went. Nothing is drawn from a year whose sums do not agree. */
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
