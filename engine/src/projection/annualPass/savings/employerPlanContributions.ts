import { electiveCatchUpLimit } from './contributionLimits.ts';
import { type ContributionRequest, isEmployerPlanAccount } from './contributionRequests.ts';
import type { ContributionYear } from './contributionYear.ts';
import {
  allocateOwnerEmployerElectivesAcrossPlans,
  type ElectiveAllocations,
  type ElectiveDeferralGroup,
  employerPlanKey,
} from './electiveDeferrals.ts';

/** The accounts of one owner in one employer's plan. */
export interface EmployerPlan {
  readonly ownerPersonId: string;
  readonly key: string;
  /** In the order of the accounts in the household's plan. */
  readonly requests: readonly ContributionRequest[];
}

export function employerPlansOf(requests: readonly ContributionRequest[]): EmployerPlan[] {
  const ofEmployers = requests.filter(({ account }) => isEmployerPlanAccount(account));
  const byKey = Map.groupBy(ofEmployers, ({ account, ownerPersonId }) =>
    employerPlanKey(
      ownerPersonId,
      'employerPlanId' in account ? account.employerPlanId : undefined,
    ),
  );
  return Array.from(byKey, ([key, ofPlan]) => ({
    key,
    ownerPersonId: ofPlan[0]?.ownerPersonId ?? '',
    requests: ofPlan,
  }));
}

/**
 * Credits what people may defer of their pay, under limits that count for all plans of a person.
 */
export function creditEmployerPlans(
  plans: readonly EmployerPlan[],
  year: ContributionYear,
): ElectiveAllocations {
  const answers = [...Map.groupBy(plans, ({ ownerPersonId }) => ownerPersonId)].map(
    ([ownerId, ofOwner]) =>
      allocateOwnerEmployerElectivesAcrossPlans({
        groups: ofOwner.map((plan) => electiveGroup(plan, year)),
        compensationByOwner: year.wagesByPerson,
        baseLimit: year.limits.employee401k,
        // Depends on age, so each owner needs a separate call.
        catchUpLimit: electiveCatchUpLimit(year.stateOf(ownerId).ageAttained, year.limits),
        wageThreshold: year.limits.rothCatchUpWageThreshold,
        contributionYear: year.year,
      }),
  );
  const joined: ElectiveAllocations = {
    allocationByGroupKey: new Map(answers.flatMap((answer) => [...answer.allocationByGroupKey])),
    allocatedByAccountId: new Map(answers.flatMap((answer) => [...answer.allocatedByAccountId])),
    allocationByOwner: new Map(answers.flatMap((answer) => [...answer.allocationByOwner])),
  };
  for (const { key, requests } of plans) {
    const allocation = joined.allocationByGroupKey.get(key);
    for (const request of requests) {
      const { id } = request.account;
      request.credited = joined.allocatedByAccountId.get(id) ?? 0;
      // If money has to go to the plan's Roth account instead, the request for it moves there too.
      // Otherwise that account would receive money that nobody asked for.
      request.requested -= allocation?.redirectedCatchUpBySource.get(id) ?? 0;
      if (id !== allocation?.catchUpRothAccountId) continue;
      for (const redirected of allocation.redirectedCatchUpBySource.values()) {
        request.requested += redirected;
      }
    }
  }
  return joined;
}

function electiveGroup(
  { ownerPersonId, key, requests }: EmployerPlan,
  { employerPriorElectiveByPlanKey, inflFactor }: ContributionYear,
): ElectiveDeferralGroup {
  // One employer paid these wages, whichever account states them. They grow with inflation, as the
  // threshold does.
  const wages = requests.map(({ account }) =>
    'priorCalendarYearFicaWages' in account ? (account.priorCalendarYearFicaWages ?? 0) : 0,
  );
  const priorCalendarYearFicaWages = Math.max(...wages) * inflFactor;
  const requestsOf = (type: 'traditional' | 'roth') =>
    requests
      .filter(({ account }) => account.type === type)
      .map(({ account, requested }) => ({
        accountId: account.id,
        type,
        desired: requested,
        priorCalendarYearFicaWages,
      }));
  return {
    ownerId: ownerPersonId,
    groupKey: key,
    // Roth requests come last, because the last dollars count as catch-up, and catch-up may have to
    // be Roth.
    requests: [...requestsOf('traditional'), ...requestsOf('roth')],
    prior: employerPriorElectiveByPlanKey.get(key),
  };
}
