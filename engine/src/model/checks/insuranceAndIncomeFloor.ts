/*
 * Checks insurance policies, care events and the bond ladders of the income floor against the
 * people and accounts of the plan. Policies are first judged row by row and then compared by id
 * with accounts and with each other, so issues about ids follow those about members. Small local
 * functions add the row to the path, which leaves the rules to name just the member they refuse.
 */
import type { Account } from '../accounts.ts';
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { accountChannel, policyChannel, type SharedIdGroup, sharedIdGroups } from '../sharedIds.ts';
import { planCrossFieldContext } from './context.ts';
import { refuseUnknownPerson } from './household.ts';

export function checkInsuranceCrossFieldRules(
  plan: Plan,
  addIssue: AddIssue,
  { personIds } = planCrossFieldContext(plan),
): void {
  for (const [index, policy] of plan.insurance.entries()) {
    const refuse = (member: string, message: string) => {
      addIssue(['insurance', index, member], message);
    };
    const checkPerson = (member: string, id: string) => {
      refuseUnknownPerson(id, ['insurance', index, member], personIds, addIssue);
    };
    if (policy.kind === 'ltc') checkPerson('owner', policy.owner);
    else checkPerson('insured', policy.insured);
    if (policy.premiumMode === 'untilAge' && policy.premiumEndAge === undefined) {
      refuse('premiumEndAge', "premiumEndAge is required when premiumMode is 'untilAge'");
    }
    // The rules below concern life policies. Leaving here also narrows the type, so that their
    // beneficiary and cash value can be read.
    if (policy.kind === 'ltc') continue;
    // The default makes a missing schedule and an empty one fail the same test.
    const { beneficiary, cashValueMode, cashValueSchedule = [] } = policy;
    // 'estate' stands for no person and would be refused as an unknown id.
    if (beneficiary !== 'estate') checkPerson('beneficiary', beneficiary);
    if (cashValueMode === 'schedule' && cashValueSchedule.length === 0) {
      refuse('cashValueSchedule', "cashValueSchedule is required when cashValueMode is 'schedule'");
    }
  }
  checkPolicyIds(plan, addIssue);
}

export function checkCareEventPersonReferences(
  plan: Plan,
  addIssue: AddIssue,
  { personIds } = planCrossFieldContext(plan),
): void {
  for (const [index, { personId }] of plan.careEvents.entries()) {
    refuseUnknownPerson(personId, ['careEvents', index, 'personId'], personIds, addIssue);
  }
}

/**
 * An account that exists but has a type outside this set cannot pay for a ladder; a Roth account
 * is an example.
 */
const LADDER_FUNDING: ReadonlySet<Account['type']> = new Set(['cash', 'taxable', 'equityComp']);

export function checkIncomeFloorLadders(
  plan: Plan,
  addIssue: AddIssue,
  { accountTypeById } = planCrossFieldContext(plan),
): void {
  for (const [index, ladder] of (plan.incomeFloor?.ladders ?? []).entries()) {
    const refuse = (member: readonly string[], message: string) => {
      addIssue(['incomeFloor', 'ladders', index, ...member], message);
    };
    const { startYear, endYear, purchase } = ladder;
    if (endYear < startYear) {
      refuse(['endYear'], 'a ladder must end in or after its first payout year');
    }
    // A ladder without a purchase has just its years to check.
    if (purchase === undefined) continue;
    // A purchase in the first payout year is too late: with a start in 2030, 2029 passes and 2030
    // does not.
    if (purchase.year >= startYear) {
      refuse(['purchase', 'year'], 'a ladder must be purchased before its first payout year');
    }
    // Undefined means that no account has this id. That is reported by itself, since there is no
    // type to judge.
    const fundingType = accountTypeById.get(purchase.fundingAccountId);
    if (fundingType === undefined) {
      refuse(
        ['purchase', 'fundingAccountId'],
        'a ladder purchase must be funded from an existing account',
      );
    } else if (!LADDER_FUNDING.has(fundingType)) {
      refuse(
        ['purchase', 'fundingAccountId'],
        'a TIPS ladder purchase must be funded from cash, taxable, or equity-comp savings',
      );
    }
  }
}

function checkPolicyIds({ accounts, insurance }: Plan, addIssue: AddIssue): void {
  // Ids shared among accounts alone are no concern of this check, so a plan without policies is
  // done.
  if (insurance.length === 0) return;
  const groups = sharedIdGroups(
    accounts.map(({ id, type }) => ({ id, channel: accountChannel(type) })),
    insurance.map(({ id, kind }) => ({ id, channel: policyChannel(kind) })),
  );
  for (const group of groups) {
    const message = sharedPolicyIdMessage(group);
    // Account rows in the group get no issue here, because the message asks for a change to the
    // policy.
    for (const { collection, index } of group.members) {
      if (collection === 'insurance') addIssue(['insurance', index, 'id'], message);
    }
  }
}

function sharedPolicyIdMessage({ id, space, members }: SharedIdGroup): string {
  // An account in the group decides the message, even if several policies are in it too. Without
  // one the members are all policies, and `space` tells their kind.
  if (members.some(({ collection }) => collection === 'accounts')) {
    return `insurance policy id "${id}" is also an account id; give the policy its own id`;
  }
  const kind = space === 'ltcBenefits' ? 'LTC' : 'permanent-life';
  return `insurance policy id "${id}" is used by more than one ${kind} policy; give each its own id`;
}
