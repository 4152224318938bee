import { addAmount } from '../../../foundation/addAmount.ts';
import type { RmdApplicablePlan } from '../../../ira/required/applicablePlan.ts';
import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import {
  type RmdShortfallObligation,
  rmdShortfallObligationId,
} from '../../../ira/required/rmdShortfallExcise.ts';
import {
  type ElectionYearAccount,
  electionYearOwnerRmdReferenceBalance,
  electionYearQualifyingDistributionsInPool,
  type PooledQualifyingDistributions,
  type QualifyingDistributions,
} from '../../../ira/spousalElection/electionYearCredits.ts';
import {
  type ElectionYearDraw,
  type ElectionYearRow,
  planElectionYearOwnerRmdDraws,
} from '../../../ira/spousalElection/electionYearDraws.ts';
import { dobYear } from '../../../model/household.ts';
import { formatCivilDate } from '../../../params/civilDates.ts';
import type { BalanceRow, PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { debitAccount, type StateDistribution } from './forcedDebits.ts';

/** What a spouse owed as the new owner of an inherited account, and what was paid of it. */
export interface ElectionYearOwnerRmdObligation {
  readonly accountId: string;
  readonly ownerPersonId: string;
  readonly requiredAmount: number;
  readonly creditedAcceptedDistributionAmount: number;
  readonly creditedDistributionEvidence: QualifyingDistributions['evidence'];
  readonly unpaidAmount: number;
  readonly settledAmount: number;
  readonly unsatisfiedAmount: number;
}

export interface ElectionYearDistributions {
  /** Keyed by account. */
  readonly draws: ReadonlyMap<string, ElectionYearDraw>;
  readonly total: number;
  readonly obligations: readonly ElectionYearOwnerRmdObligation[];
  readonly forStates: readonly StateDistribution[];
}

interface ElectionYearState {
  readonly row: BalanceRow;
  readonly ownerId: string;
  readonly accepted: PooledQualifyingDistributions;
  readonly plan: ElectionYearRow;
}

/**
 * Takes what spouses must withdraw as the new owners of inherited accounts that become their own
 * this year. The requirement joins that of the spouse's other IRAs.
 */
export function takeElectionYearDistributions(
  year: YearOfRun,
  state: PassState,
  owners: OwnerRmdPlan,
): ElectionYearDistributions {
  const rows = electionYearRows(year);
  const draws = planElectionYearOwnerRmdDraws(
    year.pack,
    rows.map(({ plan }) => plan),
  );
  let total = 0;
  const obligations: ElectionYearOwnerRmdObligation[] = [];
  const forStates: StateDistribution[] = [];
  for (const [place, draw] of draws.entries()) {
    const electing = rows[place];
    if (electing === undefined) continue;
    obligations.push(settle(year, owners, electing, draw));
    if (draw.takeAmount <= 0) continue;
    debitAccount(state, electing.row, draw.takeAmount, 'inheritedIraRmd');
    total += draw.takeAmount;
    const { accountId, takeAmount: gross } = draw;
    forStates.push({ accountId, gross, taxable: gross });
  }
  return {
    draws: new Map(draws.map((draw) => [draw.accountId, draw])),
    total,
    obligations,
    forStates,
  };
}

function electionYearRows(year: YearOfRun): ElectionYearState[] {
  const accounts = year.annualIdKeyedBalances.map(({ account }) => account);
  return year.annualIdKeyedBalances.flatMap((row) => {
    const { account, balance: liveBalance } = row;
    if (account.type !== 'traditional' && account.type !== 'roth') return [];
    const { id: accountId, type: accountType, inherited } = account;
    if (inherited === undefined || !year.electionYearAccountIds.has(accountId)) return [];
    const ownerId = account.ownerPersonId ?? year.primary.id;
    const owner = year.personById.get(ownerId);
    const { alive, ageAttained } = year.stateOf(ownerId);
    if (owner === undefined || !alive) return [];
    const input: ElectionYearAccount = {
      account,
      accounts,
      taxYear: year.year,
      primaryPersonId: year.primary.id,
    };
    const accepted = electionYearQualifyingDistributionsInPool(input);
    const { amount, pooled, poolShared } = accepted;
    const opening = year.startOfYearBalance.get(accountId) ?? 0;
    const plan: ElectionYearRow = {
      accountId,
      accountType,
      priorYearEndBalance: electionYearOwnerRmdReferenceBalance(input, accepted, opening),
      birthYear: dobYear(owner.dob),
      ageAttained,
      isDeathYear: inherited.ownerDeathYear === year.year,
      alreadyDistributedQualifying: amount,
      ...(pooled && { poolKey: JSON.stringify([ownerId, inherited.decedentId, accountType]) }),
      poolSharedQualifying: poolShared,
      liveBalance,
    };
    return { row, ownerId, accepted, plan };
  });
}

function settle(
  { year }: YearOfRun,
  owners: OwnerRmdPlan,
  { ownerId, accepted }: ElectionYearState,
  draw: ElectionYearDraw,
): ElectionYearOwnerRmdObligation {
  const { ownerRequiredAmount: required, alreadyDistributedQualifying: credited } = draw;
  const unsatisfied = Math.max(0, draw.unpaidAmount - draw.takeAmount);
  if (required > 0) addAmount(owners.iraRmdRequiredByOwner, ownerId, required);
  if (unsatisfied > 0) addAmount(owners.iraRmdUnsatisfiedByOwner, ownerId, unsatisfied);
  if (required > 0 && draw.suppressInheritedForcedTake) {
    joinOwnerObligation(
      owners.rmdShortfallObligations,
      { kind: 'ownedTraditionalIras', payeePersonId: ownerId },
      year,
      required,
      credited + draw.takeAmount,
    );
  }
  return {
    accountId: draw.accountId,
    ownerPersonId: ownerId,
    requiredAmount: required,
    creditedAcceptedDistributionAmount: credited,
    creditedDistributionEvidence: accepted.pooled && credited <= 0 ? 'none' : accepted.evidence,
    unpaidAmount: draw.unpaidAmount,
    settledAmount: draw.takeAmount,
    unsatisfiedAmount: unsatisfied,
  };
}

/**
 * Adds an account's requirement to that of its owner's IRAs: it is one of them now, and all of them
 * have one requirement together.
 */
function joinOwnerObligation(
  obligations: RmdShortfallObligation[],
  applicablePlan: RmdApplicablePlan,
  year: number,
  requiredAmount: number,
  distributedByDeadline: number,
): void {
  const obligationId = rmdShortfallObligationId(applicablePlan, year);
  const place = obligations.findIndex((obligation) => obligation.obligationId === obligationId);
  const own = obligations[place];
  if (own === undefined) {
    obligations.push({
      obligationId,
      distributionCalendarYear: year,
      taxYear: year,
      taxImposedOn: formatCivilDate({ year, month: 12, day: 31 }),
      applicablePlan,
      requirementKind: 'ownedAnnual',
      requiredAmount,
      distributedByDeadline,
    });
  } else {
    obligations[place] = {
      ...own,
      requiredAmount: own.requiredAmount + requiredAmount,
      distributedByDeadline: own.distributedByDeadline + distributedByDeadline,
    };
  }
}
