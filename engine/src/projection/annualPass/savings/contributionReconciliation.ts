/*
 * Carries out the savings of a year: it has the contributions and employer matches computed under
 * the legal limits, adds them to the balances and sums them up by how they are taxed. All amounts
 * are decided before the first balance changes. Contributions are credited first and matches after
 * them, each with its journal entries and Roth basis. The totals returned overlap on purpose,
 * since one amount can count as a contribution, as an inflow and as pre-tax money at once.
 */
import { startRothFiveYearPeriod } from '../../../ira/basis/rothFiveYearPeriod.ts';
import { annualRothBasisPoolKey } from '../../../ira/basis/rothPoolKey.ts';
import type { EmployerPlanAccount } from '../../../ira/required/currentEmployerPlan.ts';
import {
  type RuntimeCredit,
  recordAccountMovement,
  recordAnnualRetirementRuntimeApplication,
} from '../../../journal/runtimeJournal.ts';
import { isAggregatedIra } from '../../../model/aggregatedIra.ts';
import type { RothAccount } from '../../../model/balanceAccounts.ts';
import type { AnnualCashFlowYearSitesBuffer } from '../ledger/cashFlowYearSites.ts';
import type { BalanceRow } from '../passState.ts';
import type { RunState } from '../runState.ts';
import { annualContributionsAndEmployerMatch } from './contributionComputation.ts';
import {
  type ContributionRequest,
  hasNoLimit,
  isEmployerPlanAccount,
} from './contributionRequests.ts';
import type { ContributionYear } from './contributionYear.ts';
import type { ElectiveAllocations } from './electiveDeferrals.ts';
import type { MatchedAccount } from './employerMatches.ts';

export const CONTRIBUTION_LIMIT_WARNING =
  'Some contributions were reduced to stay within IRS annual limits.';

/**
 * Adds to the facts about contributions the one that decides whose IRA contributions are
 * remembered against later gifts.
 */
export interface SavingYear extends ContributionYear {
  /** Whether somebody is 70½ by the end of the year. */
  readonly isQcdDonor: (personId: string) => boolean;
}

/** What a household saved in a year, in that year's dollars. */
export interface YearSavings {
  /**
   * What people paid in themselves; matches are summed apart.
   */
  contributions: number;
  ownedNonRothIraContributions: number;
  employerMatch: number;
  preTaxContributions: number;
  /**
   * Contributions and matches that went to traditional accounts. What went to accounts of other
   * types is in `otherInflow`, so the two together cover everything credited.
   */
  traditionalInflow: number;
  otherInflow: number;
  /**
   * A part of `otherInflow`, not an addition to it.
   */
  taxableInflow: number;
  /** Taxed as income, although it brings no cash (SECURE 2.0 Act § 604). */
  rothEmployerMatch: number;
  readonly employerAllocationByOwner: ElectiveAllocations['allocationByOwner'];
  readonly employerAllocationByGroupKey: ElectiveAllocations['allocationByGroupKey'];
  /** The accounts of employers' plans that received something: their owners still work there. */
  readonly paidEmployerPlanAccounts: EmployerPlanAccount[];
  /** Contributions to HSAs, keyed by account. Some states tax them. */
  readonly stateHsaContributions: Map<string, number>;
  /** Contributions to traditional IRAs, keyed by owner. New Jersey allows no deduction for them. */
  readonly iraContributionsByOwner: Map<string, number>;
}

/** Credits a year's contributions and employer matches. */
export function annualContributionReconciliationPhase(
  year: SavingYear,
  state: RunState,
  yearSites: AnnualCashFlowYearSitesBuffer | null,
): YearSavings {
  const plan = annualContributionsAndEmployerMatch(year);
  const savings: YearSavings = {
    contributions: 0,
    ownedNonRothIraContributions: 0,
    employerMatch: 0,
    preTaxContributions: 0,
    traditionalInflow: 0,
    otherInflow: 0,
    taxableInflow: 0,
    rothEmployerMatch: 0,
    employerAllocationByOwner: plan.allocationByOwner,
    employerAllocationByGroupKey: plan.allocationByGroupKey,
    paidEmployerPlanAccounts: [],
    stateHsaContributions: new Map(),
    iraContributionsByOwner: new Map(),
  };
  if (plan.isLimited) state.warnings.add(CONTRIBUTION_LIMIT_WARNING);
  for (const contribution of plan.contributions) {
    const { account, requested, credited } = contribution;
    // A contribution cut to 0 changes no balance, yet it is still recorded below with what was
    // requested.
    if (credited > 0) credit(contribution, year, state);
    addContribution(savings, contribution);
    yearSites?.recordContribution({
      destinationAccountId: account.id,
      ownerPersonId: account.ownerPersonId,
      requested,
      credited,
    });
  }
  for (const match of plan.matches) {
    const { account } = year.balances[match.balanceIndex] as BalanceRow;
    // The totals use what the balance really grew by, so that they agree with the balances.
    const amount = creditMatch(match, year, state);
    savings.employerMatch += amount;
    // An account that got both a contribution and a match is listed twice, so the length of this
    // list is no count of accounts.
    if (isEmployerPlanAccount(account)) savings.paidEmployerPlanAccounts.push(account);
    // A Roth match is counted twice on purpose: as an inflow and as an amount to be taxed.
    if (account.type === 'roth') {
      savings.rothEmployerMatch += amount;
      savings.otherInflow += amount;
    } else {
      savings.traditionalInflow += amount;
    }
    yearSites?.recordEmployerMatch({
      destinationAccountId: account.id,
      ownerPersonId: account.ownerPersonId,
      amount,
    });
  }
  return savings;
}

/**
 * Sorts one contribution into the totals. An HSA contribution of 1,000, for example, raises
 * `contributions`, `otherInflow` and `preTaxContributions` by 1,000 each and gets an entry of its
 * own for the states.
 */
function addContribution(
  savings: YearSavings,
  { account, ownerPersonId, credited }: Readonly<ContributionRequest>,
): void {
  savings.contributions += credited;
  if (credited > 0 && isEmployerPlanAccount(account)) {
    savings.paidEmployerPlanAccounts.push(account);
  }
  if (account.type === 'traditional') savings.traditionalInflow += credited;
  else savings.otherInflow += credited;
  if (account.type === 'traditional' || account.type === 'hsa') {
    savings.preTaxContributions += credited;
  }
  if (account.type === 'taxable' || account.type === 'equityComp')
    savings.taxableInflow += credited;
  // Set rather than added to, which relies on there being one contribution per HSA in a year.
  if (account.type === 'hsa') savings.stateHsaContributions.set(account.id, credited);
  if (isAggregatedIra(account)) {
    // One person may own several IRAs, so these amounts are added up by owner.
    const earlier = savings.iraContributionsByOwner.get(ownerPersonId) ?? 0;
    savings.iraContributionsByOwner.set(ownerPersonId, earlier + credited);
    savings.ownedNonRothIraContributions += credited;
  }
}

/**
 * Adds a contribution to its balance and does the bookkeeping that the type of account calls for.
 * Callers pass only amounts above 0.
 */
function credit(
  { account, balanceIndex, ownerPersonId, credited }: Readonly<ContributionRequest>,
  year: SavingYear,
  state: RunState,
): void {
  const row = year.balances[balanceIndex] as BalanceRow;
  // Kept for the journal, which states the balance before and after the credit.
  const balanceBefore = row.balance;
  row.balance = balanceBefore + credited;
  // New money comes in at cost and must not look like a gain: 40 added to a balance of 100 with a
  // basis of 50 gives 140 and 90, and the gain remains 50.
  if (hasNoLimit(account) && account.type !== 'cash') row.costBasis += credited;

  if (account.type === 'roth') {
    addRothContribution(account, credited, year, state);
  } else if (isAggregatedIra(account)) {
    const producerOccurrenceKey = recordAccountMovement(
      state,
      'ownedIraContribution',
      account,
      credited,
      balanceIndex,
    );
    recordAnnualRetirementRuntimeApplication<RuntimeCredit>(state, {
      applicationKind: 'credit',
      producerOccurrenceKey,
      simulatorPhase: 'employeeContribution',
      ownerPersonId: account.ownerPersonId,
      sourceAccountId: account.id,
      balanceIndex,
      sourceBalanceBeforePlanDollars: balanceBefore,
      creditedAmountPlanDollars: credited,
      sourceBalanceAfterPlanDollars: row.balance,
    });
    // Nothing may follow this for IRAs in general, since the function ends here for owners who are
    // not yet 70½.
    if (!year.isQcdDonor(ownerPersonId)) return;
    // The sum runs on from year to year, as the state outlives the year.
    const earlier = state.qcdSection219ByDonor.get(ownerPersonId) ?? 0;
    state.qcdSection219ByDonor.set(ownerPersonId, earlier + credited);
  } else if (account.type === 'traditional') {
    // IRAs were dealt with above, so only employers' plans get here. They get a movement in the
    // journal but no credit with balances.
    recordAccountMovement(
      state,
      'employerPlanEmployeeContribution',
      account,
      credited,
      balanceIndex,
    );
  }
}

/**
 * Adds money to the basis of a Roth pool: it was taxed on its way in, and is not taxed again,
 * whoever paid it.
 */
function addRothContribution(
  account: RothAccount,
  credited: number,
  { year, primaryPersonId }: SavingYear,
  { rothBasis }: RunState,
): void {
  // Several accounts can share a pool, so the key comes from the account and the primary person
  // together. Without a pool the balance has still grown, but no basis is tracked.
  const pool = rothBasis.get(annualRothBasisPoolKey(account, primaryPersonId));
  if (!pool) return;
  pool.contributionBasis += credited;
  // Called on every contribution, with the year of the contribution as the possible start of the
  // period.
  startRothFiveYearPeriod(pool, year);
}

/**
 * Credits an employer's match. Returns what the balance grew by, which can differ from the amount
 * in the last digit.
 */
function creditMatch(
  { balanceIndex, amount }: MatchedAccount,
  year: SavingYear,
  state: RunState,
): number {
  const row = year.balances[balanceIndex] as BalanceRow;
  const { account, balance: balanceBefore } = row;
  row.balance = balanceBefore + amount;
  // Adding and subtracting can round: 0.2 added to 0.1 makes the balance grow by
  // 0.20000000000000004. The journal, the basis and the totals all take this figure.
  const credited = row.balance - balanceBefore;
  // A match to a Roth account raises the basis, as it is taxed in the year it is paid. Only
  // matches to other accounts are recorded as a movement here.
  if (account.type === 'roth') addRothContribution(account, credited, year, state);
  else if (credited > 0) {
    recordAccountMovement(state, 'employerPlanEmployerMatch', account, credited, balanceIndex);
  }
  return credited;
}
