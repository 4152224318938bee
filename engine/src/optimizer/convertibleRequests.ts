import type { YearConversion } from '../decisions/candidate.ts';
import { executedConversions } from '../decisions/conversionExecution.ts';
import { selectedLogicalBalanceAccounts } from '../model/accountIdentity.ts';
import type { Plan } from '../model/planSchema.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { roundDollars } from './conversions.ts';
import { allocationOf, ownedInYear, ownerSplit } from './ownerSplit.ts';

// An owner without a Roth IRA cannot convert, and nobody else converts that owner's share. A new
// request for only the amount that was converted would lose the same share once more.

/**
 * Leaves out the shares of owners who have no Roth IRA, because these cannot be carried out. A year
 * in which nobody can convert keeps its amount.
 */
export function convertibleRequests(
  plan: Plan,
  requested: readonly YearConversion[],
  result: ProjectionResult,
): YearConversion[] {
  const shares = convertibleShares(plan, result);
  return requested.map(({ year, amount }) => ({ year, amount: amount * (shares.get(year) ?? 1) }));
}

/**
 * Returns the amounts to request so that the given conversions are carried out again. By default,
 * these are all conversions of the projection.
 */
export function requestsBehindConversions(
  plan: Plan,
  result: ProjectionResult,
  conversions: readonly YearConversion[] = executedConversions(result),
): YearConversion[] {
  const shares = convertibleShares(plan, result);
  return conversions.map(({ year, amount }) => ({
    year,
    amount: roundDollars(amount / (shares.get(year) ?? 1)),
  }));
}

/** For each year, the fraction of the request that the owners can convert, unless it is 0 or 1. */
function convertibleShares(plan: Plan, { years }: ProjectionResult): ReadonlyMap<number, number> {
  const accounts = selectedLogicalBalanceAccounts(plan.accounts);
  const shares = new Map<number, number>();
  for (const year of years) {
    const allocation = allocationOf(year);
    if (allocation === null) continue;
    const split = ownerSplit(plan, ownedInYear(accounts, year), allocation);
    if (split.status === 'refused' || split.trims.length === 0) continue;
    const share = split.convertibleTargetPlanDollars / allocation.desiredPlanDollars;
    if (share > 0) shares.set(year.year, share);
  }
  return shares;
}
