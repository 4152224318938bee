/*
 * Bundles what the line collectors read about one year: the closed result, the state of the run
 * and the notes taken along the way.
 */
import type { AnnualCashFlowYearSitesBuffer } from '../annualPass/ledger/cashFlowYearSites.ts';
import type { PassCapture } from '../annualPass/passCapture.ts';
import type { RunState } from '../annualPass/runState.ts';
import type { ClosedYear } from '../simulate/closeYear.ts';
import type { YearToClose } from '../simulate/yearToClose.ts';

/** A closed year with what its phases noted for the statement. */
export interface CashFlowYear extends Pick<YearToClose, 'half' | 'forced'> {
  readonly closed: ClosedYear;
  readonly state: RunState;
  readonly sites: AnnualCashFlowYearSitesBuffer;
  readonly capture: PassCapture;
}

/**
 * Gives null both for an id that is not among the plan's accounts and for an account type without
 * an owner field, so callers cannot tell the two apart.
 */
export function ownerOf({ half }: CashFlowYear, accountId: string): string | null {
  const account = half.facts.plan.accounts.find(({ id }) => id === accountId);
  return account !== undefined && 'ownerPersonId' in account ? account.ownerPersonId : null;
}
