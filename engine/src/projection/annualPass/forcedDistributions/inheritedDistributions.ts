import { addAmount } from '../../../foundation/addAmount.ts';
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
import type { ElectionYearDraw } from '../../../ira/spousalElection/electionYearDraws.ts';
import type { PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { takeElectionYearDistributions } from './electionYearDistributions.ts';
import { debitAccount } from './forcedDebits.ts';
import type { ForcedDistributions } from './forcedDistributions.ts';

/** Takes out of inherited accounts what must leave them this year. */
export function takeInheritedDistributions(
  year: YearOfRun,
  state: PassState,
  forced: ForcedDistributions,
): void {
  if (year.inheritedClasses.size === 0) return;
  const draws = takeElectionYearDistributions(year, state, forced);
  const inheritedYear: InheritedYear = {
    ...year,
    primaryPersonId: year.primary.id,
    isOwnersThisYear: forced.isOwnersThisYear,
    electionYearAccountIds: new Set(
      [...draws.values()]
        .filter((draw) => draw.suppressInheritedForcedTake)
        .map(({ accountId }) => accountId),
    ),
  };
  const accounts: InheritedAccountYear[] = [];
  for (const row of year.annualIdKeyedBalances) {
    const { account, balance } = row;
    if (account.type !== 'traditional' && account.type !== 'roth') continue;
    if (account.inherited === undefined) continue;
    const ofYear = inheritedAccountYear(inheritedYear, account, account.inherited, balance);
    if (ofYear === null) continue;
    const take = ofYear.evidence.executedRequiredAmount;
    if (take > 0) {
      debitAccount(state, row, take, 'inheritedIraRmd');
      addAmount(forced.stateForcedGrossByAccount, account.id, take);
      tax(year, state, forced, ofYear, take);
    }
    accounts.push(ofYear);
    const draw = draws.get(account.id);
    forced.inheritedAccounts.push(draw ? asOwner(ofYear.evidence, draw) : ofYear.evidence);
  }
  const { obligations, deadlineIssues } = inheritedShortfallObligations(inheritedYear, accounts);
  forced.rmdShortfallObligations.push(...obligations);
  forced.inheritedDeadlineObservationIssues.push(...deadlineIssues);
}

function tax(
  { year, primary }: YearOfRun,
  state: PassState,
  forced: ForcedDistributions,
  { account }: InheritedAccountYear,
  take: number,
): void {
  let ordinaryIncome = take;
  if (account.type === 'roth') {
    const answer = inheritedRothIncome(
      state.inheritedRothPools,
      inheritedRothSource(account, primary.id),
      year,
      take,
    );
    ordinaryIncome = answer.ordinaryIncome;
    forced.inheritedRothForced += take;
    if (answer.incompleteBecause !== null) forced.inheritedRothTaxCharacterIncomplete = true;
  }
  forced.inheritedTotal += take;
  forced.inheritedOrdinaryIncome += ordinaryIncome;
  addAmount(forced.stateForcedTaxableByAccount, account.id, ordinaryIncome);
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
