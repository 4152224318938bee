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

/** What left inherited accounts because it had to. */
export interface InheritedDistributions {
  readonly inheritedTotal: number;
  readonly inheritedOrdinaryIncome: number;
  readonly inheritedRothForced: number;
  readonly inheritedRothTaxCharacterIncomplete: boolean;
  readonly inheritedAccounts: readonly InheritedAccountEvidence[];
  readonly electionYearOwnerRmdObligations: readonly ElectionYearOwnerRmdObligation[];
  /** What is not known of deadlines by which inherited accounts had to be empty. */
  readonly inheritedDeadlineObservationIssues: readonly {
    readonly accountId: string;
    readonly reason: string;
  }[];
}

const NOTHING_INHERITED: InheritedDistributions = {
  inheritedTotal: 0,
  inheritedOrdinaryIncome: 0,
  inheritedRothForced: 0,
  inheritedRothTaxCharacterIncomplete: false,
  inheritedAccounts: [],
  electionYearOwnerRmdObligations: [],
  inheritedDeadlineObservationIssues: [],
};

/** Takes out of inherited accounts what must leave them this year, and adds what was due to the rest. */
export function takeInheritedDistributions(
  year: YearOfRun,
  state: PassState,
  owners: OwnerRmdPlan,
  { isOwnersThisYear }: OwnedThisYear,
): {
  readonly inherited: InheritedDistributions;
  readonly forStates: readonly StateDistribution[];
} {
  if (year.inheritedClasses.size === 0) return { inherited: NOTHING_INHERITED, forStates: [] };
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
  let inheritedTotal = election.total;
  let inheritedOrdinaryIncome = election.total;
  let inheritedRothForced = 0;
  let inheritedRothTaxCharacterIncomplete = false;
  const accounts: InheritedAccountYear[] = [];
  const inheritedAccounts: InheritedAccountEvidence[] = [];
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
      const { ordinaryIncome, isIncomplete } = incomeOf(year, state, ofYear, take);
      inheritedTotal += take;
      inheritedOrdinaryIncome += ordinaryIncome;
      if (account.type === 'roth') inheritedRothForced += take;
      inheritedRothTaxCharacterIncomplete ||= isIncomplete;
      forStates.push({ accountId: account.id, gross: take, taxable: ordinaryIncome });
    }
    accounts.push(ofYear);
    const draw = election.draws.get(account.id);
    inheritedAccounts.push(draw ? asOwner(ofYear.evidence, draw) : ofYear.evidence);
  }
  const { obligations, deadlineIssues } = inheritedShortfallObligations(inheritedYear, accounts);
  owners.rmdShortfallObligations.push(...obligations);
  return {
    inherited: {
      inheritedTotal,
      inheritedOrdinaryIncome,
      inheritedRothForced,
      inheritedRothTaxCharacterIncomplete,
      inheritedAccounts,
      electionYearOwnerRmdObligations: election.obligations,
      inheritedDeadlineObservationIssues: deadlineIssues,
    },
    forStates,
  };
}

function incomeOf(
  { year, primary }: YearOfRun,
  state: PassState,
  { account }: InheritedAccountYear,
  take: number,
): { readonly ordinaryIncome: number; readonly isIncomplete: boolean } {
  if (account.type !== 'roth') return { ordinaryIncome: take, isIncomplete: false };
  const { ordinaryIncome, incompleteBecause } = inheritedRothIncome(
    state.inheritedRothPools,
    inheritedRothSource(account, primary.id),
    year,
    take,
  );
  return { ordinaryIncome, isIncomplete: incompleteBecause !== null };
}

/** The year in which a beneficiary becomes the owner is told by what the owner had to take. */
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
