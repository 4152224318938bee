/*
 * Decides which accounts satisfy a required distribution together. An account is first mapped to a
 * plan, which names a person where accounts are pooled and the account itself where it stands
 * alone. Plans are then compared through a text key, so separately built objects for the same
 * group count as equal.
 */
import { isAggregatedIra } from '../../model/aggregatedIra.ts';
import type { BalanceAccount } from '../../model/balanceAccounts.ts';

/**
 * The accounts whose required distributions are one requirement, which any of them may pay: Treas.
 * Reg. § 1.408-8(e) for IRAs, § 1.403(b)-6(e)(7) for 403(b) contracts.
 */
export type RmdApplicablePlan =
  | { readonly kind: 'ownedTraditionalIras'; readonly payeePersonId: string }
  | { readonly kind: 'aggregable403bPlans'; readonly payeePersonId: string }
  | { readonly kind: 'employerPlan'; readonly accountId: string }
  | {
      /**
       * Traditional and Roth IRAs from the same decedent are separate requirements, hence the type
       * as part of the identity.
       */
      readonly kind: 'inheritedIras';
      readonly payeePersonId: string;
      readonly decedentId: string;
      readonly iraType: 'traditional' | 'roth';
    }
  | {
      readonly kind: 'inheritedIraAccount' | 'inheritedEmployerPlan';
      readonly payeePersonId: string;
      readonly accountId: string;
    };

export function rmdApplicablePlanForAccount(
  account: BalanceAccount,
  primaryPersonId: string,
): RmdApplicablePlan {
  const { id: accountId, ownerPersonId } = account;
  // An account without an owner belongs to the primary person, so it joins that person's other
  // accounts.
  const payeePersonId = ownerPersonId ?? primaryPersonId;
  if (isAggregatedIra(account)) return { kind: 'ownedTraditionalIras', payeePersonId };
  if (account.type !== 'traditional' && account.type !== 'roth') {
    return { kind: 'employerPlan', accountId };
  }
  const { type: iraType, kind, inherited } = account;
  if (inherited !== undefined) {
    // Tested before the decedent, because an inherited employer plan stands alone even if its
    // decedent is known.
    if (kind === 'employer') return { kind: 'inheritedEmployerPlan', payeePersonId, accountId };
    const { decedentId } = inherited;
    // Without a decedent it cannot be shown that two inherited IRAs belong together, so each is
    // its own requirement.
    return decedentId === undefined
      ? { kind: 'inheritedIraAccount', payeePersonId, accountId }
      : { kind: 'inheritedIras', payeePersonId, decedentId, iraType };
  }
  // A Roth account that is not inherited also ends here, under its own id.
  return account.type === 'traditional' && account.employerPlanType === '403b'
    ? { kind: 'aggregable403bPlans', payeePersonId }
    : { kind: 'employerPlan', accountId };
}

/** A text that is the same for equal plans and differs for all others. */
export function rmdApplicablePlanKey(plan: RmdApplicablePlan): string {
  // JSON quotes and escapes each part, so ids that contain commas or quotes cannot run together
  // into the key of another plan.
  return JSON.stringify(keyParts(plan));
}

function keyParts(plan: RmdApplicablePlan): readonly string[] {
  // The first part differs for each kind, so a person and an account with the same id do not
  // collide.
  switch (plan.kind) {
    case 'ownedTraditionalIras':
      return ['owned-iras', plan.payeePersonId];
    case 'aggregable403bPlans':
      return ['403b-group', plan.payeePersonId];
    case 'employerPlan':
      return ['employer-plan', plan.accountId];
    case 'inheritedIras':
      return ['inherited-iras', plan.payeePersonId, plan.decedentId, plan.iraType];
    case 'inheritedIraAccount':
      return ['inherited-ira-account', plan.payeePersonId, plan.accountId];
    case 'inheritedEmployerPlan':
      return ['inherited-employer-plan', plan.payeePersonId, plan.accountId];
  }
}

export function sameRmdApplicablePlan(a: RmdApplicablePlan, b: RmdApplicablePlan): boolean {
  return a === b || rmdApplicablePlanKey(a) === rmdApplicablePlanKey(b);
}
