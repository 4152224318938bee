import { planDollarsMoveNoLedgerCent } from '../../../model/exactCents.ts';
import {
  type ContributionRequest,
  contributionRequests,
  hasNoLimit,
} from './contributionRequests.ts';
import type { ContributionYear } from './contributionYear.ts';
import type { ElectiveAllocations } from './electiveDeferrals.ts';
import { employerMatches, type MatchedAccount } from './employerMatches.ts';
import { creditEmployerPlans, employerPlansOf } from './employerPlanContributions.ts';
import { creditHsas, creditIras } from './iraAndHsaContributions.ts';

export interface AnnualContributionPlan extends ElectiveAllocations {
  /** In the order of the plan, like `matches`, which are credited afterwards. */
  readonly contributions: readonly Readonly<ContributionRequest>[];
  readonly matches: readonly MatchedAccount[];
  /** Whether a legal limit reduced a contribution or a match. */
  readonly isLimited: boolean;
}

const NOTHING_SAVED: AnnualContributionPlan = {
  contributions: [],
  matches: [],
  isLimited: false,
  allocationByGroupKey: new Map(),
  allocatedByAccountId: new Map(),
  allocationByOwner: new Map(),
};

/** Decides what a household saves in a year, under the limits of the law, and changes nothing. */
export function annualContributionsAndEmployerMatch(
  year: ContributionYear,
): AnnualContributionPlan {
  const requests = contributionRequests(year);
  // Saves time in years without contributions, such as those of retirement.
  if (requests.every(({ requested }) => requested === 0)) return NOTHING_SAVED;
  const plans = employerPlansOf(requests);
  const allocations = creditEmployerPlans(plans, year);
  creditIras(requests, year);
  creditHsas(requests, year);
  let isReduced = false;
  for (const request of requests) {
    const { account, requested } = request;
    if (hasNoLimit(account)) request.credited = requested;
    // Limits can leave fractions of a cent.
    if (planDollarsMoveNoLedgerCent(request.credited)) request.credited = 0;
    isReduced ||= !planDollarsMoveNoLedgerCent(requested - request.credited);
  }
  const { matches, isLimited } = employerMatches(plans, allocations, year);
  return {
    ...allocations,
    contributions: requests.filter(({ requested, credited }) => requested > 0 || credited > 0),
    matches,
    isLimited: isLimited || isReduced,
  };
}
