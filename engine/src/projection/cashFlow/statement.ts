import type { CashFlowLines } from './cashFlowLines.ts';
import type { CashFlowReconciliation } from './reconcile.ts';

/**
 * Where a year's money came from, what it paid for, and what moved between accounts. All amounts
 * are in the year's dollars; each list is in the order of its ids.
 */
export interface AnnualCashFlowStatement extends CashFlowLines {
  readonly reconciliation: CashFlowReconciliation;
}
