import { addAmount } from '../../../foundation/addAmount.ts';
import { compareCodeUnits } from '../../../foundation/codeUnitOrder.ts';
import type { EmployerElectiveDeferralHistoryRow } from '../../../model/electiveDeferralHistory.ts';
import { indexWithStatutoryRounding } from './statutoryRounding.ts';

/** What one owner wants to defer to one employer's plan. */
export interface ElectiveDeferralGroup {
  readonly ownerId: string;
  /** The key that `employerPlanKey` returns. */
  readonly groupKey: string;
  /** In the order in which they are served. */
  readonly requests: readonly ElectiveDeferralRequest[];
  /** Absent if no earlier deferrals are stated. They then count as 0. */
  readonly prior?: PriorElectiveDeferrals | undefined;
}

export interface ElectiveDeferralRequest {
  readonly accountId: string;
  readonly type: 'traditional' | 'roth';
  readonly desired: number;
  readonly priorCalendarYearFicaWages?: number | undefined;
}

/** What had been deferred to a plan earlier in the same year. */
export type PriorElectiveDeferrals =
  | ({ readonly status: 'known' } & Readonly<
      Pick<
        EmployerElectiveDeferralHistoryRow,
        'totalElectiveDeferrals' | 'designatedRothElectiveDeferrals'
      >
    >)
  | { readonly status: 'unknown' };

export interface ElectiveDeferralYear {
  readonly groups: readonly ElectiveDeferralGroup[];
  readonly compensationByOwner: ReadonlyMap<string, number>;
  /** `baseLimit` and `catchUpLimit` are an owner's limits for the whole year, over all plans. */
  readonly baseLimit: number;
  readonly catchUpLimit: number;
  readonly wageThreshold: number;
  readonly contributionYear: number;
}

/**
 * How much may be deferred to a plan, or to all plans of an owner. Maps are keyed by account id.
 */
export interface EmployerElectiveAllocation {
  readonly allowed: ReadonlyMap<string, number>;
  readonly designatedRothCatchUp: number;
  /** Catch-up that had to be Roth, in a plan without a Roth account. */
  readonly refusedCatchUp: number;
  /**
   * Catch-up that the plan's Roth account received instead of the account that asked for it. Keyed
   * by the latter.
   */
  readonly redirectedCatchUpBySource: ReadonlyMap<string, number>;
  readonly catchUpByAccount: ReadonlyMap<string, number>;
  /**
   * The Roth account that receives redirected catch-up. Absent if the plan has no Roth account, and
   * in the total of an owner with several plans.
   */
  readonly catchUpRothAccountId?: string | undefined;
  /** Null: unknown. */
  readonly additionalRothCatchUpStillRequired: number | null;
  readonly priorContributionsStatus: 'known' | 'unknown' | 'omittedAsZero';
}

export interface ElectiveAllocations {
  readonly allocationByGroupKey: ReadonlyMap<string, EmployerElectiveAllocation>;
  readonly allocatedByAccountId: ReadonlyMap<string, number>;
  readonly allocationByOwner: ReadonlyMap<string, EmployerElectiveAllocation>;
}

/**
 * Identifies an owner's plan with an employer. Spouses who have the same employer get different
 * keys, and an owner's accounts without `employerPlanId` share one.
 */
export function employerPlanKey(ownerPersonId: string, employerPlanId: string | undefined): string {
  return JSON.stringify([ownerPersonId, employerPlanId ?? null]);
}

/**
 * Decides how much of their pay people may defer, and into which accounts. The limits apply to a
 * person, so deferrals to one plan leave less for the person's other plans. Deferrals use up the
 * base limit first, then the catch-up limit.
 */
export function allocateOwnerEmployerElectivesAcrossPlans(
  year: ElectiveDeferralYear,
): ElectiveAllocations {
  const allocationByGroupKey = new Map<string, EmployerElectiveAllocation>();
  const allocatedByAccountId = new Map<string, number>();
  const allocationByOwner = new Map<string, EmployerElectiveAllocation>();
  const inOrder = year.groups.toSorted(
    (a, b) => compareCodeUnits(a.ownerId, b.ownerId) || compareCodeUnits(a.groupKey, b.groupKey),
  );
  for (const [ownerId, groups] of Map.groupBy(inOrder, (group) => group.ownerId)) {
    const compensation = year.compensationByOwner.get(ownerId) ?? 0;
    let used = groups.reduce((total, { prior }) => total + deferredBefore(prior).total, 0);
    let ofOwner: EmployerElectiveAllocation | undefined;
    for (const group of groups) {
      const usedElsewhere = Math.max(0, used - deferredBefore(group.prior).total);
      const left = (limit: number) => Math.max(0, limit - usedElsewhere);
      const allocation = allocateEmployerElectiveDeferrals(group, {
        contributionYear: year.contributionYear,
        wageThreshold: year.wageThreshold,
        baseLimit: left(year.baseLimit),
        catchUpLimit: Math.min(year.catchUpLimit, left(year.baseLimit + year.catchUpLimit)),
        compensation: left(compensation),
      });
      for (const [accountId, amount] of allocation.allowed) {
        allocatedByAccountId.set(accountId, amount);
        used += amount;
      }
      allocationByGroupKey.set(group.groupKey, allocation);
      ofOwner = ofOwner === undefined ? allocation : mergeOwnerAllocation(ofOwner, allocation);
      allocationByOwner.set(ownerId, ofOwner);
    }
  }
  return { allocationByGroupKey, allocatedByAccountId, allocationByOwner };
}

interface ElectiveLimits extends Omit<ElectiveDeferralYear, 'groups' | 'compensationByOwner'> {
  readonly compensation: number;
}

function allocateEmployerElectiveDeferrals(
  { requests, prior }: ElectiveDeferralGroup,
  limits: ElectiveLimits,
): EmployerElectiveAllocation {
  const { baseLimit, catchUpLimit, compensation } = limits;
  const most = Math.min(baseLimit + catchUpLimit, compensation);
  const catchUpSliceOfTotal = (total: number) =>
    Math.min(Math.max(0, total - baseLimit), catchUpLimit);
  const before = deferredBefore(prior);
  const catchUpRothAccountId = requests.find(({ type }) => type === 'roth')?.accountId;
  const allowed = new Map(requests.map(({ accountId }) => [accountId, 0]));
  const redirectedCatchUpBySource = new Map<string, number>();
  const catchUpByAccount = new Map<string, number>();
  let total = before.total;
  let designatedRothCatchUp = Math.min(before.designatedRoth, catchUpLimit);
  let refusedCatchUp = 0;

  /** Defers an amount to an account. Returns how much of it is catch-up. */
  const defer = (accountId: string, amount: number): number => {
    const catchUpBefore = catchUpSliceOfTotal(total);
    total += amount;
    addAmount(allowed, accountId, amount);
    return catchUpSliceOfTotal(total) - catchUpBefore;
  };

  for (const request of requests) {
    const { accountId } = request;
    const amount = Math.min(request.desired, most - total);
    if (amount <= 0) continue;
    const mustBeRoth = highEarnerRothCatchUpMandated(request, limits);
    if (request.type === 'roth' || !mustBeRoth) {
      const catchUp = defer(accountId, amount);
      addAmount(catchUpByAccount, accountId, catchUp);
      if (mustBeRoth) designatedRothCatchUp += catchUp;
      continue;
    }
    const missingRoth = Math.max(0, catchUpSliceOfTotal(total + amount) - designatedRothCatchUp);
    const rothPart = Math.min(amount, missingRoth);
    defer(accountId, amount - rothPart);
    if (rothPart <= 0) continue;
    if (catchUpRothAccountId === undefined) {
      refusedCatchUp += rothPart;
      continue;
    }
    addAmount(catchUpByAccount, catchUpRothAccountId, defer(catchUpRothAccountId, rothPart));
    addAmount(redirectedCatchUpBySource, accountId, rothPart);
    designatedRothCatchUp += rothPart;
  }

  return {
    allowed,
    designatedRothCatchUp,
    refusedCatchUp,
    redirectedCatchUpBySource,
    catchUpByAccount,
    catchUpRothAccountId,
    additionalRothCatchUpStillRequired:
      prior?.status === 'unknown'
        ? null
        : Math.max(0, catchUpSliceOfTotal(total) - designatedRothCatchUp),
    priorContributionsStatus: prior?.status ?? 'omittedAsZero',
  };
}

const ROTH_CATCH_UP_MANDATE_FIRST_YEAR = 2026;

/**
 * Whether pay from the plan's employer was so high that catch-up must be Roth (IRC § 414(v)(7)).
 */
function highEarnerRothCatchUpMandated(
  { priorCalendarYearFicaWages = 0 }: ElectiveDeferralRequest,
  { contributionYear, wageThreshold }: ElectiveLimits,
): boolean {
  return (
    contributionYear >= ROTH_CATCH_UP_MANDATE_FIRST_YEAR &&
    priorCalendarYearFicaWages > wageThreshold
  );
}

const ROTH_CATCH_UP_WAGE_THRESHOLD_ROUNDING_STEP = 5_000;

export function indexRothCatchUpWageThreshold(packThreshold: number, limitGrowth: number): number {
  return indexWithStatutoryRounding(
    packThreshold,
    limitGrowth,
    ROTH_CATCH_UP_WAGE_THRESHOLD_ROUNDING_STEP,
  );
}

/** Earlier deferrals to a plan. Unknown ones take nothing from the limits. */
function deferredBefore(prior: PriorElectiveDeferrals | undefined) {
  if (prior?.status !== 'known') return { total: 0, designatedRoth: 0 };
  const { totalElectiveDeferrals: total, designatedRothElectiveDeferrals: designatedRoth } = prior;
  if (!(designatedRoth >= 0 && designatedRoth <= total && total < Number.POSITIVE_INFINITY)) {
    throw new Error(
      'employer elective prior contributions are inconsistent (negative, nonfinite, or Roth > total)',
    );
  }
  return { total, designatedRoth };
}

/**
 * Adds up the allocations of an owner's plans. `catchUpRothAccountId` is left out, because it
 * belongs to a single plan.
 */
function mergeOwnerAllocation(
  a: EmployerElectiveAllocation,
  b: EmployerElectiveAllocation,
): EmployerElectiveAllocation {
  const statuses = [a.priorContributionsStatus, b.priorContributionsStatus];
  const isUnknown = statuses.includes('unknown');
  return {
    allowed: summed(a.allowed, b.allowed),
    designatedRothCatchUp: a.designatedRothCatchUp + b.designatedRothCatchUp,
    refusedCatchUp: a.refusedCatchUp + b.refusedCatchUp,
    redirectedCatchUpBySource: summed(a.redirectedCatchUpBySource, b.redirectedCatchUpBySource),
    catchUpByAccount: summed(a.catchUpByAccount, b.catchUpByAccount),
    additionalRothCatchUpStillRequired: isUnknown
      ? null
      : (a.additionalRothCatchUpStillRequired ?? 0) + (b.additionalRothCatchUpStillRequired ?? 0),
    priorContributionsStatus: isUnknown
      ? 'unknown'
      : statuses.includes('known')
        ? 'known'
        : 'omittedAsZero',
  };
}

function summed(a: ReadonlyMap<string, number>, b: ReadonlyMap<string, number>) {
  const sums = new Map(a);
  for (const [accountId, amount] of b) addAmount(sums, accountId, amount);
  return sums;
}

export interface EmployerMatchedAccount
  extends Pick<EmployerElectiveAllocation, 'catchUpRothAccountId' | 'redirectedCatchUpBySource'> {
  readonly accountId: string;
  /** The part of the employee's money that was really credited. */
  readonly employeeLandedByAccountId: ReadonlyMap<string, number>;
  readonly allocatedByAccountId: ReadonlyMap<string, number>;
}

/**
 * The deferrals from which an employer's match for an account is calculated. Catch-up that had to
 * go to the plan's Roth account still counts for the account that asked for it.
 */
export function employerMatchElectiveBase({
  accountId,
  employeeLandedByAccountId,
  allocatedByAccountId,
  catchUpRothAccountId,
  redirectedCatchUpBySource,
}: EmployerMatchedAccount): number {
  const landed = employeeLandedByAccountId.get(accountId) ?? 0;
  if (catchUpRothAccountId === undefined) return Math.max(0, landed);
  const landedInRoth = employeeLandedByAccountId.get(catchUpRothAccountId) ?? 0;
  const allocatedToRoth = allocatedByAccountId.get(catchUpRothAccountId) ?? 0;
  const landedPart = allocatedToRoth > 0 ? landedInRoth / allocatedToRoth : 0;
  const movedFrom = (source: string) => (redirectedCatchUpBySource.get(source) ?? 0) * landedPart;
  if (accountId !== catchUpRothAccountId) return landed + movedFrom(accountId);
  let ofOthers = 0;
  for (const source of redirectedCatchUpBySource.keys()) ofOthers += movedFrom(source);
  return Math.max(0, landed - ofOthers);
}
