/*
 * Each check gives either a sentence or `false`, and the filter at the end drops the `false`
 * values, so the facts keep the order in which the checks are listed. The number of people picks
 * one of two opposite checks: in a plan of two, a lack of survivor payments is reported, otherwise
 * a pension that promises them.
 */
import { isLogicalBalanceAccount } from '#engine/model/accountIdentity.ts';
import type { Account } from '#engine/model/plan.ts';

/**
 * Sentences on what the plan lacks about an account, or on what contradicts the rest of the plan.
 */
export function accountMissingFacts(account: Account, peopleCount: number): readonly string[] {
  return [
    hasNoDestination(account) &&
      `No estate destination set. The legacy default applies${account.type === 'hsa' ? ': spouse' : ''}`,
    isSoldForAnUnknownSum(account) && 'Planned sale has no cost basis or net-proceeds estimate',
    isGuaranteedIncome(account) &&
      account.ownerPersonId === null &&
      'No owner recorded. The start age has no reference person',
    peopleCount === 2 ? withoutSurvivor(account) : withNobodyToSurvive(account),
  ].filter((fact) => fact !== false);
}

function hasNoDestination(account: Account): boolean {
  // An HSA has a second place for its destination, its own `beneficiary`, so it lacks one only if
  // both places are empty.
  if (!isLogicalBalanceAccount(account) || account.estateBeneficiary) return false;
  return account.type !== 'hsa' || account.beneficiary === undefined;
}

function isSoldForAnUnknownSum(account: Account): boolean {
  // A cost basis of 0 counts as entered, because the test is for `undefined` and not for a falsy
  // value.
  return (
    account.type === 'property' &&
    account.plannedSaleYear !== null &&
    account.costBasis === undefined &&
    account.expectedNetProceeds === null
  );
}

function isGuaranteedIncome({ type }: Account): boolean {
  return type === 'pension' || type === 'annuity';
}

function withoutSurvivor(account: Account): string | false {
  if (account.type === 'pension') {
    return account.survivorPct === 0 && 'No survivor continuation recorded (0%)';
  }
  // An annuity without a payout form counts as life-only.
  const isLifeOnly =
    account.type === 'annuity' && (account.payoutForm?.kind ?? 'lifeOnly') === 'lifeOnly';
  return isLifeOnly && 'Life-only payout, no survivor continuation';
}

function withNobodyToSurvive(account: Account): string | false {
  return (
    account.type === 'pension' &&
    account.survivorPct > 0 &&
    `Survivor continuation recorded (${account.survivorPct}%) but the plan has no second person`
  );
}
