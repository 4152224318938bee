/*
 * Collects what speaks against an ordinary withdrawal: amounts that do not reconcile, an unusable
 * date, the acting person, and each source account. The allocations are judged one by one against
 * the plan's accounts, and all reasons end up in a single decision. An unusable date can show up
 * twice, once for the person and once for each source whose vesting depends on it.
 */
import { isLogicalBalanceAccount } from '../../model/accountIdentity.ts';
import type { Account } from '../../model/accounts.ts';
import { type ActionReason, createActionReason } from '../../model/actionReasons.ts';
import type { EquityCompAccount } from '../../model/balanceAccounts.ts';
import type {
  OrdinaryWithdrawalRequest,
  SourceAllocationRequest,
} from '../../model/retirementActions.ts';
import { isCivilIsoDate } from '../../params/civilDates.ts';
import { sortedAllocations } from '../allocations.ts';
import {
  actionPersonReasons,
  type NamedInPlan,
  placeOf,
  reconcileAllocations,
  usableDate,
} from './commonRules.ts';
import { canonicalDecision, type EligibilityDecision } from './decision.ts';
import type { RetirementActionEligibilityContext } from './eligibilityContext.ts';

/**
 * Judges whether a planned withdrawal is allowed, without looking at balances. It needs a date only
 * if it takes shares that vest on a date.
 */
export function evaluateOrdinaryWithdrawal(
  request: OrdinaryWithdrawalRequest,
  plan: NamedInPlan,
  context: RetirementActionEligibilityContext,
): EligibilityDecision {
  const { personId, executionDate, year } = request;
  // Leaving the date out is no fault here, but a date that is given must be usable for the
  // requested year.
  const hasUnusableDate = executionDate !== undefined && usableDate(executionDate, year) === null;
  return canonicalDecision([
    ...reconcileAllocations(request.requestedAmount, request.allocations),
    ...(hasUnusableDate ? [createActionReason('required-facts-missing', { personId })] : []),
    ...actionPersonReasons(request, personId, plan, context),
    ...sortedAllocations(request.allocations).flatMap((allocation) =>
      sourceReasons(request, allocation, plan.accounts.get(allocation.sourceAccountId)),
    ),
  ]);
}

function sourceReasons(
  request: OrdinaryWithdrawalRequest,
  allocation: SourceAllocationRequest,
  account: Account | undefined,
): ActionReason[] {
  const place = placeOf(allocation);
  if (account === undefined) return [createActionReason('source-account-not-found', place)];
  const { personId } = request;
  const { ownerPersonId } = account;
  const reasons: ActionReason[] = [];
  if (ownerPersonId !== personId) {
    // An owner of null marks a joint account, which gets its own code.
    const code =
      ownerPersonId === null ? 'joint-source-acting-person-mismatch' : 'source-owner-mismatch';
    reasons.push(createActionReason(code, { personId, ...place }));
  }
  // This is checked even if the owner is wrong, so one source can have both reasons.
  if (!isLogicalBalanceAccount(account)) {
    reasons.push(createActionReason('withdrawal-source-type-unsupported', place));
  }
  if (account.type === 'equityComp') reasons.push(...vestingReasons(request, account, allocation));
  return reasons;
}

/**
 * The reason why shares cannot be sold, if there is one. They can be sold from the day on which
 * they vest.
 */
function vestingReasons(
  { executionDate, year }: OrdinaryWithdrawalRequest,
  { vestingMode, vestDate }: EquityCompAccount,
  allocation: SourceAllocationRequest,
): ActionReason[] {
  // Shares in this mode need neither a withdrawal date nor a vest date.
  if (vestingMode === 'final') return [];
  const date = usableDate(executionDate, year);
  if (date === null || vestDate === null || !isCivilIsoDate(vestDate)) {
    return [createActionReason('required-facts-missing', placeOf(allocation))];
  }
  // ISO dates compare as text. For shares that vest on 2030-06-15, a withdrawal on that day passes
  // and one on 2030-06-14 is refused.
  if (date >= vestDate) return [];
  return [createActionReason('withdrawal-source-not-spendable', placeOf(allocation))];
}
