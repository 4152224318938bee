import { acceptsContributions } from '../../../ira/acceptsContributions.ts';
import type { ContributionPhase } from '../../../model/accountCommon.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import type { ContributionYear } from './contributionYear.ts';

/** What an account is to receive. Rows of the plan with one id are one account. */
export interface ContributionRequest {
  /** The account of the first row, which receives the money. */
  readonly account: BalanceAccount;
  readonly balanceIndex: number;
  /** The person whose limits count. */
  readonly ownerPersonId: string;
  /** Changes if the law sends a part of it to another account. */
  requested: number;
  credited: number;
}

/**
 * What the accounts ask for, in the order of the plan. Accounts that ask for nothing are included,
 * because they can still receive redirected money.
 */
export function contributionRequests(year: ContributionYear): ContributionRequest[] {
  const requests = new Map<string, ContributionRequest>();
  for (const [balanceIndex, { account }] of year.balances.entries()) {
    if (!acceptsContributions(account)) continue;
    const requested = requestOf(account, year);
    const earlier = requests.get(account.id);
    if (earlier) {
      earlier.requested += requested;
      continue;
    }
    const ownerPersonId = account.ownerPersonId ?? year.primaryPersonId;
    requests.set(account.id, { account, balanceIndex, ownerPersonId, requested, credited: 0 });
  }
  return [...requests.values()];
}

export function isEmployerPlanAccount(
  account: BalanceAccount,
): account is Extract<BalanceAccount, { type: 'traditional' | 'roth' }> {
  return (account.type === 'traditional' || account.type === 'roth') && account.kind === 'employer';
}

/**
 * Whether an account has no tax advantage. The law does not limit contributions to it, and two
 * people may own it together.
 */
export function hasNoLimit(
  account: BalanceAccount,
): account is Extract<BalanceAccount, { type: 'cash' | 'taxable' | 'equityComp' }> {
  return account.type === 'cash' || account.type === 'taxable' || account.type === 'equityComp';
}

/**
 * What an account asks for in a year, before legal limits. A flat amount is asked for only in years
 * with wages. A schedule asks in other years too, except for an employer's plan.
 */
function requestOf(account: BalanceAccount, year: ContributionYear): number {
  const savers = saversOf(account, year);
  if (!savers.some((personId) => year.stateOf(personId).alive)) return 0;
  const haveWages = savers.some((personId) => (year.wagesByPerson.get(personId) ?? 0) > 0);
  const { contributionSchedule: phases = [] } = account;
  if (phases.length === 0) return haveWages ? account.annualContribution * year.inflFactor : 0;
  if (isEmployerPlanAccount(account) && !haveWages) return 0;
  return phaseAmount(phases, agePersonOf(account, year), year) * year.inflFactor;
}

function saversOf(account: BalanceAccount, year: ContributionYear): readonly string[] {
  if (account.ownerPersonId !== null) return [account.ownerPersonId];
  return hasNoLimit(account) ? year.personIds : [year.primaryPersonId];
}

function agePersonOf(account: BalanceAccount, year: ContributionYear): string {
  const named = hasNoLimit(account) ? account.contributionScheduleAgeOf : undefined;
  return account.ownerPersonId ?? named ?? year.primaryPersonId;
}

/**
 * The scheduled amount in today's dollars. If several phases fit, the one that began last applies,
 * and among equals the one listed last.
 */
function phaseAmount(
  phases: readonly ContributionPhase[],
  agePersonId: string,
  { year, startYear, stateOf }: ContributionYear,
): number {
  const { ageAttained: age } = stateOf(agePersonId);
  let current: ContributionPhase | null = null;
  for (const phase of phases) {
    const fits = (phase.fromAge ?? 0) <= age && (phase.toAge ?? age) >= age;
    if (fits && (phase.fromAge ?? 0) >= (current?.fromAge ?? 0)) current = phase;
  }
  if (current === null) return 0;
  const firstYear = current.fromAge === null ? startYear : year - (age - current.fromAge);
  const yearsPaid = year - Math.max(startYear, firstYear);
  return current.annualAmount * (1 + current.escalationPct / 100) ** yearsPaid;
}
