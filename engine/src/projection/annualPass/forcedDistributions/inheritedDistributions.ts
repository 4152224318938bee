import {
  type InheritedAccountEvidence,
  type InheritedAccountYear,
  type InheritedYear,
  inheritedAccountYear,
} from '../../../ira/inherited/inheritedAccountYear.ts';
import { inheritedShortfallObligations } from '../../../ira/inherited/inheritedObligations.ts';
import {
  inheritedRothIncome,
  inheritedRothSource,
} from '../../../ira/inherited/inheritedRothWithdrawal.ts';
import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import type { ElectionYearDraw } from '../../../ira/spousalElection/electionYearDraws.ts';
import type { PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import {
  type ElectionYearOwnerRmdObligation,
  takeElectionYearDistributions,
} from './electionYearDistributions.ts';
import { debitAccount, type StateDistribution } from './forcedDebits.ts';
import type { OwnedThisYear } from './ownedThisYear.ts';

/** The required distributions from inherited accounts. */
export interface InheritedDistributions {
  readonly total: number;
  readonly ordinaryIncome: number;
  readonly fromRoth: number;
  readonly isRothIncomeIncomplete: boolean;
  readonly accounts: readonly InheritedAccountEvidence[];
  readonly electionYearOwnerRmdObligations: readonly ElectionYearOwnerRmdObligation[];
  /** Inherited accounts for which a deadline to empty them cannot be checked, with the reason. */
  readonly deadlineIssues: readonly { readonly accountId: string; readonly reason: string }[];
  readonly forStates: readonly StateDistribution[];
}

const NOTHING_INHERITED: InheritedDistributions = {
  total: 0,
  ordinaryIncome: 0,
  fromRoth: 0,
  isRothIncomeIncomplete: false,
  accounts: [],
  electionYearOwnerRmdObligations: [],
  deadlineIssues: [],
  forStates: [],
};

/**
 * Takes the year's required distributions out of inherited accounts, and adds them to the
 * obligations in `owners`.
 */
export function takeInheritedDistributions(
  year: YearOfRun,
  state: PassState,
  owners: OwnerRmdPlan,
  { isOwnersThisYear }: OwnedThisYear,
): InheritedDistributions {
  if (year.inheritedClasses.size === 0) return NOTHING_INHERITED;
  const election = takeElectionYearDistributions(year, state, owners);
  const inheritedYear: InheritedYear = {
    ...year,
    primaryPersonId: year.primary.id,
    isOwnersThisYear,
    electionYearAccountIds: new Set(
      [...election.draws.values()]
        .filter((draw) => draw.suppressInheritedForcedTake)
        .map(({ accountId }) => accountId),
    ),
  };
  let { total } = election;
  let ordinaryIncome = total;
  let fromRoth = 0;
  let isRothIncomeIncomplete = false;
  const accountYears: InheritedAccountYear[] = [];
  const accounts: InheritedAccountEvidence[] = [];
  const forStates = [...election.forStates];
  for (const row of year.annualIdKeyedBalances) {
    const { account, balance } = row;
    if (account.type !== 'traditional' && account.type !== 'roth') continue;
    if (account.inherited === undefined) continue;
    const ofYear = inheritedAccountYear(inheritedYear, account, account.inherited, balance);
    if (ofYear === null) continue;
    const take = ofYear.evidence.executedRequiredAmount;
    if (take > 0) {
      debitAccount(state, row, take, 'inheritedIraRmd');
      const { taxable, isIncomplete } = incomeOf(year, state, ofYear, take);
      total += take;
      ordinaryIncome += taxable;
      if (account.type === 'roth') fromRoth += take;
      isRothIncomeIncomplete ||= isIncomplete;
      forStates.push({ accountId: account.id, gross: take, taxable });
    }
    accountYears.push(ofYear);
    const draw = election.draws.get(account.id);
    accounts.push(draw ? asOwner(ofYear.evidence, draw) : ofYear.evidence);
  }
  const { obligations, deadlineIssues } = inheritedShortfallObligations(
    inheritedYear,
    accountYears,
  );
  owners.rmdShortfallObligations.push(...obligations);
  return {
    total,
    ordinaryIncome,
    fromRoth,
    isRothIncomeIncomplete,
    accounts,
    electionYearOwnerRmdObligations: election.obligations,
    deadlineIssues,
    forStates,
  };
}

function incomeOf(
  { year, primary }: YearOfRun,
  state: PassState,
  { account }: InheritedAccountYear,
  take: number,
): { readonly taxable: number; readonly isIncomplete: boolean } {
  if (account.type !== 'roth') return { taxable: take, isIncomplete: false };
  const { ordinaryIncome, incompleteBecause } = inheritedRothIncome(
    state.inheritedRothPools,
    inheritedRothSource(account, primary.id),
    year,
    take,
  );
  return { taxable: ordinaryIncome, isIncomplete: incompleteBecause !== null };
}

/** Adds to an account's evidence what a spouse has to take in the year of becoming its owner. */
function asOwner(
  evidence: InheritedAccountEvidence,
  draw: ElectionYearDraw,
): InheritedAccountEvidence {
  return {
    ...evidence,
    ...(draw.suppressInheritedForcedTake && {
      executedRequiredAmount: draw.alreadyDistributedQualifying + draw.takeAmount,
    }),
    disclosures: [
      ...evidence.disclosures,
      `election-year-owner-rmd:${draw.ownerRequiredAmount}`,
      `election-year-owner-rmd-unpaid:${draw.unpaidAmount}`,
    ],
  };
}
