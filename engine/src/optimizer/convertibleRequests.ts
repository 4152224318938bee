import type { YearConversion } from '../decisions/candidate.ts';
import { executedConversions } from '../decisions/conversionExecution.ts';
import { selectedLogicalBalanceAccounts } from '../model/accountIdentity.ts';
import type { Plan } from '../model/planSchema.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { roundDollars } from './conversions.ts';
import { allocationOf, ownedInYear, ownerSplit } from './ownerSplit.ts';

// An owner without a Roth IRA cannot convert, and nobody else converts that owner's share. Whoever
// asked again for no more than was converted would lose the same share of it once more.

/** A schedule without the shares of owners who have no Roth IRA: all that can be carried out of it. */
export function convertibleRequests(
  plan: Plan,
  requested: readonly YearConversion[],
  result: ProjectionResult,
): YearConversion[] {
  const shares = convertibleShares(plan, result);
  return requested.map(({ year, amount }) => ({ year, amount: amount * (shares.get(year) ?? 1) }));
}

/** What has to be asked for to convert once more what a projection converted, or these amounts. */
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

/** By year, where it is neither all nor nothing. */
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
