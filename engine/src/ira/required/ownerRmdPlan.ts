import { addAmount } from '../../foundation/addAmount.ts';
import type { BalanceAccount, TraditionalAccount } from '../../model/balanceAccounts.ts';
import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS } from '../../model/exactCents.ts';
import type { Person } from '../../model/household.ts';
import { formatCivilDate, isoYear } from '../../params/civilDates.ts';
import type { ParameterPack } from '../../params/lawPack.ts';
import { rmdStartAgeForBirthYear } from '../../params/lookups.ts';
import {
  type RmdApplicablePlan,
  rmdApplicablePlanKey,
  sameRmdApplicablePlan,
} from './applicablePlan.ts';
import { requiredMinimumDistribution } from './requiredMinimumDistribution.ts';
import { type RmdShortfallObligation, rmdShortfallObligationId } from './rmdShortfallExcise.ts';

/** The choice to take nothing of the first required distribution before the next year. */
export interface RmdFirstYearDeferral {
  readonly distributionCalendarYear: number;
  readonly applicablePlan: RmdApplicablePlan;
}

/** A first required distribution that is due by April 1 of the next year: IRC § 401(a)(9)(C). */
export interface DeferredFirstRmd {
  readonly applicablePlan: RmdApplicablePlan;
  readonly distributionCalendarYear: number;
  readonly dueYear: number;
  readonly requiredAmount: number;
  readonly distributedBeforeDueYear: number;
}

type DeferredFirstRmdOperation =
  | { readonly kind: 'delete'; readonly applicablePlanKey: string }
  | {
      readonly kind: 'set';
      readonly applicablePlanKey: string;
      readonly value: DeferredFirstRmd;
    };

export interface OwnerRmdInput {
  /** Balances in plan dollars, one row per account. */
  readonly balances: readonly OwnerRmdBalance[];
  readonly startOfYearBalance: ReadonlyMap<string, number>;
  readonly people: readonly Pick<Person, 'id'>[];
  readonly personById: ReadonlyMap<string, Pick<Person, 'dob'>>;
  readonly stateOf: (personId: string) => {
    readonly ageAttained: number;
    readonly alive: boolean;
  };
  /** Owns the accounts that name no owner. */
  readonly primaryPersonId: string;
  readonly followsOwnerRmdsThisYear: (account: BalanceAccount) => boolean;
  readonly applicablePlanForAccount: (account: BalanceAccount) => RmdApplicablePlan;
  readonly deferredFirstRmdByApplicablePlan: ReadonlyMap<string, DeferredFirstRmd>;
  readonly firstYearDeferrals: readonly RmdFirstYearDeferral[];
  readonly pack: ParameterPack;
  readonly year: number;
}

interface OwnerRmdBalance {
  readonly account: BalanceAccount;
  readonly balance: number;
}

/**
 * Maps are by account id, by person id, or by `rmdApplicablePlanKey`. The caller may add to them.
 */
export interface OwnerRmdPlan {
  /** What to distribute this year, including what was deferred from the year before. */
  readonly rmdTakeByAccount: Map<string, number>;
  /** Each account's own requirement of the year, unless the owner chose to defer it. */
  readonly rmdObligationByAccount: Map<string, number>;
  readonly applicablePlanByKey: Map<string, RmdApplicablePlan>;
  readonly iraRmdRequiredByOwner: Map<string, number>;
  /**
   * The part of the year's requirement on the owner's IRAs that `rmdTakeByAccount` does not cover,
   * whether it is deferred or missing.
   */
  readonly iraRmdUnsatisfiedByOwner: Map<string, number>;
  readonly rmdShortfallObligations: RmdShortfallObligation[];
  /** Changes that the caller has to apply, in order, to the map of deferred distributions. */
  readonly deferredFirstRmdOperations: DeferredFirstRmdOperation[];
}

/** Plans what the owners of a household must take from their accounts in a year, and from which. */
export function annualOwnerRmdPlan(input: OwnerRmdInput): OwnerRmdPlan {
  refuseRepeatedAccounts(input.balances);
  const plan: OwnerRmdPlan = {
    rmdTakeByAccount: new Map(),
    rmdObligationByAccount: new Map(),
    applicablePlanByKey: new Map(),
    iraRmdRequiredByOwner: new Map(),
    iraRmdUnsatisfiedByOwner: new Map(),
    rmdShortfallObligations: [],
    deferredFirstRmdOperations: [],
  };
  payDeferredFirstRmds(input, plan);
  for (const [key, requirement] of takeFromEachAccount(input, plan)) {
    payFromOtherAccounts(input, plan, requirement);
    if (requirement.isFirstYear) deferShortfall(input, plan, key, requirement);
    else plan.rmdShortfallObligations.push(currentObligation(input, requirement));
  }
  return plan;
}

function refuseRepeatedAccounts(balances: readonly OwnerRmdBalance[]): void {
  const ids = new Set<string>();
  for (const { account } of balances) {
    if (ids.has(account.id)) {
      throw new Error(`Owner RMD balances hold account "${account.id}" more than once`);
    }
    ids.add(account.id);
  }
}

/** What the accounts of one applicable plan must pay together, and how much of it they do. */
interface Requirement {
  readonly applicablePlan: RmdApplicablePlan;
  required: number;
  distributed: number;
  /**
   * Exactly 0 once everything is paid, although `required` and `distributed` may still differ by a
   * rounding error.
   */
  unpaid: number;
}

interface CurrentRequirement extends Requirement {
  readonly isFirstYear: boolean;
}

function payDeferredFirstRmds(input: OwnerRmdInput, plan: OwnerRmdPlan): void {
  const { year } = input;
  for (const [key, deferred] of input.deferredFirstRmdByApplicablePlan) {
    if (deferred.dueYear !== year) continue;
    const { applicablePlan, distributionCalendarYear, requiredAmount } = deferred;
    const requirement: Requirement = {
      applicablePlan,
      required: requiredAmount,
      distributed: deferred.distributedBeforeDueYear,
      unpaid: requiredAmount - deferred.distributedBeforeDueYear,
    };
    payFromPlan(input, plan, requirement);
    plan.applicablePlanByKey.set(key, applicablePlan);
    plan.deferredFirstRmdOperations.push({ kind: 'delete', applicablePlanKey: key });
    plan.rmdShortfallObligations.push({
      obligationId: rmdShortfallObligationId(applicablePlan, distributionCalendarYear, year),
      distributionCalendarYear,
      taxYear: year,
      taxImposedOn: formatCivilDate({ year, month: 4, day: 1 }),
      applicablePlan,
      requirementKind: 'ownedAnnual',
      requiredAmount,
      distributedByDeadline: distributedByDeadline(requirement),
    });
  }
}

/**
 * Lets each account pay its own requirement as far as it can. Returns the requirements by
 * applicable plan, without those that the owner chose to defer.
 */
function takeFromEachAccount(
  input: OwnerRmdInput,
  plan: OwnerRmdPlan,
): ReadonlyMap<string, CurrentRequirement> {
  const requirements = new Map<string, CurrentRequirement>();
  const electedDeferrals = new Map<string, DeferredFirstRmd>();
  for (const row of input.balances) {
    const { account } = row;
    if (account.type !== 'traditional' || !input.followsOwnerRmdsThisYear(account)) continue;
    const { rmd, isFirstYear } = ownRequirement(input, account);
    if (rmd <= 0) continue;

    const applicablePlan = input.applicablePlanForAccount(account);
    const key = rmdApplicablePlanKey(applicablePlan);
    plan.applicablePlanByKey.set(key, applicablePlan);
    if (applicablePlan.kind === 'ownedTraditionalIras') {
      addAmount(plan.iraRmdRequiredByOwner, applicablePlan.payeePersonId, rmd);
    }
    if (isFirstYear && isDeferralElected(input, applicablePlan)) {
      const earlier = electedDeferrals.get(key)?.requiredAmount ?? 0;
      const value = deferredFirstRmd(input, applicablePlan, earlier + rmd, 0);
      electedDeferrals.set(key, value);
      plan.deferredFirstRmdOperations.push({ kind: 'set', applicablePlanKey: key, value });
      noteUnsatisfied(plan, applicablePlan, rmd);
      continue;
    }

    plan.rmdObligationByAccount.set(account.id, rmd);
    const paid = take(plan, row, rmd);
    const requirement = requirements.get(key) ?? {
      applicablePlan,
      isFirstYear,
      required: 0,
      distributed: 0,
      unpaid: 0,
    };
    requirement.required += rmd;
    requirement.distributed += paid;
    requirement.unpaid += rmd - paid;
    requirements.set(key, requirement);
  }
  return requirements;
}

function ownRequirement(
  input: OwnerRmdInput,
  account: TraditionalAccount,
): { readonly rmd: number; readonly isFirstYear: boolean } {
  const ownerId = account.ownerPersonId ?? input.primaryPersonId;
  const { ageAttained, alive } = input.stateOf(ownerId);
  const owner = input.personById.get(ownerId);
  if (!alive || owner === undefined) return { rmd: 0, isFirstYear: false };
  const birthYear = isoYear(owner.dob);
  const balance = input.startOfYearBalance.get(account.id) ?? 0;
  const spouse = account.spouseSoleBeneficiary === true ? livingSpouse(input, ownerId) : undefined;
  return {
    rmd: requiredMinimumDistribution(input.pack, birthYear, ageAttained, balance, { spouse }),
    isFirstYear: ageAttained === rmdStartAgeForBirthYear(birthYear),
  };
}

function livingSpouse({ people, stateOf }: OwnerRmdInput, ownerId: string) {
  const spouse = people.find(({ id }) => id !== ownerId);
  const state = spouse === undefined ? undefined : stateOf(spouse.id);
  return state?.alive === true ? state : undefined;
}

function isDeferralElected(
  { firstYearDeferrals, year }: OwnerRmdInput,
  applicablePlan: RmdApplicablePlan,
): boolean {
  return firstYearDeferrals.some(
    (deferral) =>
      deferral.distributionCalendarYear === year &&
      sameRmdApplicablePlan(deferral.applicablePlan, applicablePlan),
  );
}

/**
 * Lets other accounts pay what an account could not. An owner's traditional IRAs may pay for each
 * other, and so may their 403(b) contracts.
 */
function payFromOtherAccounts(
  input: OwnerRmdInput,
  plan: OwnerRmdPlan,
  requirement: Requirement,
): void {
  const { applicablePlan } = requirement;
  const { kind } = applicablePlan;
  if (kind !== 'ownedTraditionalIras' && kind !== 'aggregable403bPlans') return;
  payFromPlan(input, plan, requirement);
  if (isMaterial(requirement.unpaid)) noteUnsatisfied(plan, applicablePlan, requirement.unpaid);
}

function payFromPlan(input: OwnerRmdInput, plan: OwnerRmdPlan, requirement: Requirement): void {
  for (const row of input.balances) {
    if (!isMaterial(requirement.unpaid)) return;
    const { account, balance } = row;
    if (
      account.type !== 'traditional' ||
      !isMaterial(balance - (plan.rmdTakeByAccount.get(account.id) ?? 0)) ||
      !input.followsOwnerRmdsThisYear(account) ||
      !sameRmdApplicablePlan(input.applicablePlanForAccount(account), requirement.applicablePlan)
    ) {
      continue;
    }
    const paid = take(plan, row, requirement.unpaid);
    requirement.distributed += paid;
    requirement.unpaid -= paid;
  }
}

/** Plans to take an amount, or what is left of the balance; returns what it took. */
function take(
  { rmdTakeByAccount }: OwnerRmdPlan,
  { account, balance }: OwnerRmdBalance,
  amount: number,
): number {
  const planned = rmdTakeByAccount.get(account.id) ?? 0;
  const paid = Math.max(0, Math.min(amount, balance - planned));
  // The sum may round to more than the account holds.
  if (paid > 0) rmdTakeByAccount.set(account.id, Math.min(planned + paid, balance));
  return paid;
}

/**
 * Defers what is unpaid in an owner's first year. It is not a shortfall, because it is due by April
 * 1 of the next year.
 */
function deferShortfall(
  input: OwnerRmdInput,
  plan: OwnerRmdPlan,
  applicablePlanKey: string,
  { applicablePlan, required, distributed, unpaid }: Requirement,
): void {
  if (!isMaterial(unpaid)) return;
  const value = deferredFirstRmd(input, applicablePlan, required, distributed);
  plan.deferredFirstRmdOperations.push({ kind: 'set', applicablePlanKey, value });
}

function deferredFirstRmd(
  { year }: OwnerRmdInput,
  applicablePlan: RmdApplicablePlan,
  requiredAmount: number,
  distributedBeforeDueYear: number,
): DeferredFirstRmd {
  return {
    applicablePlan,
    distributionCalendarYear: year,
    dueYear: year + 1,
    requiredAmount,
    distributedBeforeDueYear,
  };
}

function currentObligation(
  { year }: OwnerRmdInput,
  requirement: Requirement,
): RmdShortfallObligation {
  const { applicablePlan, required } = requirement;
  return {
    obligationId: rmdShortfallObligationId(applicablePlan, year),
    distributionCalendarYear: year,
    taxYear: year,
    taxImposedOn: formatCivilDate({ year, month: 12, day: 31 }),
    applicablePlan,
    requirementKind: 'ownedAnnual',
    requiredAmount: required,
    distributedByDeadline: distributedByDeadline(requirement),
  };
}

/**
 * Returns exactly `required` if everything is paid, because the excise tax has no tolerance: a
 * rounding error would count as a shortfall.
 */
function distributedByDeadline({ required, distributed, unpaid }: Requirement): number {
  return unpaid === 0 ? required : distributed;
}

function noteUnsatisfied(
  { iraRmdUnsatisfiedByOwner }: OwnerRmdPlan,
  applicablePlan: RmdApplicablePlan,
  amount: number,
): void {
  if (applicablePlan.kind === 'ownedTraditionalIras') {
    addAmount(iraRmdUnsatisfiedByOwner, applicablePlan.payeePersonId, amount);
  }
}

function isMaterial(amount: number): boolean {
  return amount > ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS;
}
