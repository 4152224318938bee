import type { YearConversion } from '../decisions/candidate.ts';
import { executedConversions } from '../decisions/conversionExecution.ts';
import { selectedLogicalBalanceAccounts } from '../model/accountIdentity.ts';
import type { Plan } from '../model/planSchema.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { roundDollars } from './conversions.ts';
import { allocationOf, ownedInYear, ownerSplit } from './ownerSplit.ts';

// A projection divides the request of a year among the owners. The share of an owner without a Roth
// IRA is not converted, and the others do not convert more instead. Requesting only what was
// converted would convert even less, because that owner's share would be left out once more.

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

/**
 * The fraction of each year's request that its owners can convert. Contains only the years in which
 * they can convert a part of it, but not all.
 */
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
