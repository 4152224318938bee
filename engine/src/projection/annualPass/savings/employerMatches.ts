/*
 * Works out, account by account, what employers pay in once the employees' deferrals are known.
 * Each plan starts with the room that its deferrals leave under the yearly limit. Its accounts
 * then use up that room, and one common cap on matched pay, in the order of their requests.
 * `creditEmployerPlans` has to run first, because `credited` and the allocations read here are its
 * results.
 */
import type { EmployerMatch } from '../../../model/accountCommon.ts';
import { planDollarsMoveNoLedgerCent } from '../../../model/exactCents.ts';
import type { ContributionYear } from './contributionYear.ts';
import { type ElectiveAllocations, employerMatchElectiveBase } from './electiveDeferrals.ts';
import type { EmployerPlan } from './employerPlanContributions.ts';

export interface MatchedAccount {
  /** The first row of the account for which a match is stated. */
  readonly balanceIndex: number;
  readonly amount: number;
}

/**
 * Calculates what employers add to their employees' deferrals. The law limits the sum that goes
 * into an employer's plan in a year, except for the catch-up (IRC §§ 415(c), 414(v)(3)), and the
 * pay that counts (§ 401(a)(17)).
 */
export function employerMatches(
  plans: readonly EmployerPlan[],
  { allocationByGroupKey, allocatedByAccountId }: ElectiveAllocations,
  year: ContributionYear,
): { readonly matches: MatchedAccount[]; readonly isLimited: boolean } {
  const matches: MatchedAccount[] = [];
  let isLimited = false;
  for (const { key, ownerPersonId, requests } of plans) {
    const wages = year.wagesByPerson.get(ownerPersonId) ?? 0;
    const pay = Math.min(wages, year.limits.section401a17CompensationLimit);
    const allocation = allocationByGroupKey.get(key);
    const employeeLandedByAccountId = new Map(
      requests.map(({ account, credited }) => [account.id, credited]),
    );
    // Dollars that count as catch-up take no room: 24,000 credited with 3,000 of catch-up uses up
    // 21,000. Accounts without a match use up room too.
    let room = Math.min(year.limits.section415cLimit, wages);
    for (const { account, credited } of requests) {
      room -= credited - (allocation?.catchUpByAccount.get(account.id) ?? 0);
    }
    let counted = 0;
    for (const { account } of requests) {
      const stated = statedMatch(account.id, year);
      if (!stated || !allocation) continue;
      const deferred = employerMatchElectiveBase({
        accountId: account.id,
        employeeLandedByAccountId,
        allocatedByAccountId,
        catchUpRothAccountId: allocation.catchUpRothAccountId,
        redirectedCatchUpBySource: allocation.redirectedCatchUpBySource,
      });
      // With pay of 100,000, a cap of 4 % and a match of 50 %, deferrals count up to 4,000. If the
      // first account has used 3,000 of that, the second is matched on 1,000 at most and gets 500.
      const { matchPct, capPctOfPay } = stated.employerMatch;
      // The cap applies to all accounts of the plan together.
      const matched = Math.min(deferred, (capPctOfPay / 100) * pay - counted);
      if (matched <= 0) continue;
      counted += matched;
      const wanted = Math.max(0, (matchPct / 100) * matched);
      // Deferrals alone may use up the room, which can then be 0 or less and leaves no match.
      const amount = Math.max(0, Math.min(wanted, room));
      isLimited ||= !planDollarsMoveNoLedgerCent(wanted - amount);
      room -= amount;
      if (!planDollarsMoveNoLedgerCent(amount)) {
        matches.push({ balanceIndex: stated.balanceIndex, amount });
      }
    }
  }
  // The matches were found plan by plan, but accounts of different plans may alternate among the
  // balances.
  matches.sort((a, b) => a.balanceIndex - b.balanceIndex);
  return { matches, isLimited };
}

function statedMatch(
  accountId: string,
  { balances }: ContributionYear,
): { readonly balanceIndex: number; readonly employerMatch: EmployerMatch } | null {
  for (const [balanceIndex, { account }] of balances.entries()) {
    if (account.id === accountId && 'employerMatch' in account && account.employerMatch) {
      return { balanceIndex, employerMatch: account.employerMatch };
    }
  }
  return null;
}
