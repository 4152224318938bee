import {
  executeRothConversions,
  type RothConversionEvidence,
  type RothConversionExecution,
} from '../../../actions/conversions/executeRothConversions.ts';
import type { LinkedWithdrawalGroup } from '../../../actions/linkedWithdrawals/linkedGroups.ts';
import { addAmount } from '../../../foundation/addAmount.ts';
import { compareCodeUnits } from '../../../foundation/codeUnitOrder.ts';
import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import {
  type NamedRothDestinationCredit,
  recordAnnualRetirementRuntimeApplication,
} from '../../../journal/runtimeJournal.ts';
import { isAggregatedIra } from '../../../model/aggregatedIra.ts';
import {
  planDollarsToFlooredLedgerCents,
  planDollarsToLedgerCents,
} from '../../../model/exactCents.ts';
import type { UsdCents } from '../../../model/fieldKinds.ts';
import type { RothConversionRequest } from '../../../model/retirementActions.ts';
import { addCalendarMonths } from '../../../params/civilDates.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import {
  addConversionLayer,
  type ConvertedMoney,
  takeForConversion,
} from '../conversions/convertedMoney.ts';
import type { StateDistribution } from '../forcedDistributions/forcedDebits.ts';
import type { PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { ownerBasisEvidence, ownerRmdEvidence, personAliveEvidence } from './actionEvidence.ts';
import { movedAmount } from './movedAmount.ts';

/**
 * The taxable amounts of a year's planned conversions as state taxes need them, by source account.
 */
export interface NamedConversionsForStates {
  readonly taxableByAccount: Map<string, number>;
  readonly atAge59HalfOrOlderByAccount: Map<string, number>;
}

/** What planned conversions moved, and how much of it was taxed before. */
export interface ConvertedByName {
  readonly gross: number;
  readonly nontaxable: number;
}

export const NOTHING_CONVERTED: ConvertedByName = {
  gross: 0,
  nontaxable: 0,
};

export interface NamedConversions {
  readonly execution: RothConversionExecution;
  readonly converted: ConvertedByName;
  readonly forStates: NamedConversionsForStates;
  readonly distributions: readonly StateDistribution[];
}

/** Moves the year's planned conversions, each whole or not at all. */
export function convertByName(
  year: YearOfRun,
  state: PassState,
  owners: OwnerRmdPlan,
  character: AssumedCharacter,
  requests: readonly RothConversionRequest[],
  linkedGroups: readonly LinkedWithdrawalGroup[],
): NamedConversions {
  const execution = executeRothConversions({
    year: year.year,
    plan: year.plan,
    requests,
    openingBalances: openingBalances(year, requests),
    runtimeEvidence: {
      personAliveEvidence: requests.map((request) => personAliveEvidence(year, request)),
      ownerIraRmdSatisfactionEvidence: requests.map((request) => ownerRmdEvidence(owners, request)),
      ownerAggregatedIraBasisEvidence: requests.map((request) =>
        ownerBasisEvidence(state, request),
      ),
    },
    linkedGroups,
  });
  const forStates = { taxableByAccount: new Map(), atAge59HalfOrOlderByAccount: new Map() };
  if (!execution.committed) {
    return { execution, converted: NOTHING_CONVERTED, forStates, distributions: [] };
  }
  const executed = execution.evidence.filter(({ outcome }) => outcome === 'executed');
  const moves = debitSources(year, state, character, executed, forStates);
  let gross = 0;
  for (const evidence of executed.toSorted((a, b) => compareCodeUnits(a.actionId, b.actionId))) {
    const ofAction = moves.filter(({ actionId }) => actionId === evidence.actionId);
    gross += creditDestination(year, state, evidence, ofAction);
  }
  return {
    execution,
    converted: {
      gross,
      nontaxable: moves.reduce((sum, { nontaxable }) => sum + nontaxable, 0),
    },
    forStates,
    distributions: moves.map(({ accountId, amount, nontaxable }) => ({
      accountId,
      gross: amount,
      taxable: amount - nontaxable,
    })),
  };
}

/**
 * The balances that conversions use, in cents. Those of sources are rounded down, so that no more
 * is converted than they hold. Those of destinations only show that the accounts exist.
 */
function openingBalances(
  { annualIdKeyedBalances }: YearOfRun,
  requests: readonly RothConversionRequest[],
): Map<string, UsdCents> {
  const sources = new Set<string>(
    requests.flatMap(({ allocations }) => allocations.map((part) => part.sourceAccountId)),
  );
  const destinations = new Set<string>(requests.map((request) => request.destinationRothAccountId));
  const balances = new Map<string, UsdCents>();
  for (const { account, balance } of annualIdKeyedBalances) {
    if (sources.has(account.id)) balances.set(account.id, planDollarsToFlooredLedgerCents(balance));
    else if (destinations.has(account.id)) {
      balances.set(account.id, planDollarsToLedgerCents(balance));
    }
  }
  return balances;
}

interface Move extends ConvertedMoney {
  readonly actionId: string;
  readonly accountId: string;
  readonly ownerPersonId: string | null;
}

/** Takes conversions out of their sources, in the order of the plan's accounts. */
function debitSources(
  year: YearOfRun,
  state: PassState,
  character: AssumedCharacter,
  executed: readonly RothConversionEvidence[],
  { taxableByAccount, atAge59HalfOrOlderByAccount }: NamedConversionsForStates,
): Move[] {
  const moves: Move[] = [];
  for (const row of year.annualIdKeyedBalances) {
    const { id } = row.account;
    const parts = executed
      .flatMap((conversion) => conversion.allocations.map((part) => ({ conversion, part })))
      .filter(({ part }) => part.sourceAccountId === id)
      .sort((a, b) => compareCodeUnits(a.part.allocationId, b.part.allocationId));
    for (const { conversion, part } of parts) {
      const { actionId, destinationRothAccountId, personId } = conversion;
      const source = {
        row,
        ownerPersonId: personId ?? '',
        isOwnersIra: isAggregatedIra(row.account),
        kind: 'namedRothConversion',
        simulatorPhase: 'namedRothConversionDebit',
        producer: [destinationRothAccountId, actionId, part.allocationId],
      } as const;
      const amount = movedAmount(part.executedAmount, row.balance);
      const move = takeForConversion(state, character, source, amount);
      const taxable = move.amount - move.nontaxable;
      const { ownerPersonId } = row.account;
      moves.push({ ...move, actionId, accountId: id, ownerPersonId });
      addAmount(taxableByAccount, id, taxable);
      if (isOwner59Half(year, conversion)) addAmount(atAge59HalfOrOlderByAccount, id, taxable);
    }
  }
  return moves;
}

/** Credits a conversion to its Roth account. Returns the amount that arrived. */
function creditDestination(
  year: YearOfRun,
  state: PassState,
  { actionId, destinationRothAccountId }: RothConversionEvidence,
  moves: readonly Move[],
): number {
  const row = year.balanceById.get(destinationRothAccountId);
  if (row?.account.type !== 'roth') {
    throw new Error('Committed conversion destination is not a Roth account');
  }
  const sumOf = (amountOf: (move: Move) => number) =>
    moves.reduce((sum, move) => sum + amountOf(move), 0);
  const amount = sumOf((move) => move.amount);
  const balanceBefore = row.balance;
  row.balance += amount;
  recordAnnualRetirementRuntimeApplication<NamedRothDestinationCredit>(state, {
    applicationKind: 'namedRothDestinationCredit',
    simulatorPhase: 'namedRothConversionDestinationCredit',
    producerOccurrenceKey: null,
    ownerPersonId: null,
    sourceAccountId: null,
    sourceBalanceBeforePlanDollars: null,
    sourceBalanceAfterPlanDollars: null,
    actionId,
    producerOccurrenceKeys: moves.map((move) => move.producerOccurrenceKey),
    sourceOwnerPersonIds: moves.map((move) => move.ownerPersonId),
    destinationRothAccountId,
    destinationOwnerPersonId: row.account.ownerPersonId,
    destinationBalanceBeforePlanDollars: balanceBefore,
    destinationCreditedAmountPlanDollars: amount,
    destinationBalanceAfterPlanDollars: row.balance,
  });
  const taxable = Math.max(0, amount - sumOf((move) => move.nontaxable));
  addConversionLayer(state, row, year.primary.id, year.year, amount, taxable);
  return amount;
}

const HALF_YEARS_MONTHS = 59 * 12 + 6;

/** Whether the owner is 59½ or older on the day of the conversion. */
function isOwner59Half(
  { personById }: YearOfRun,
  { personId, executedDate }: RothConversionEvidence,
): boolean {
  const dob = personById.get(personId ?? '')?.dob;
  const reached = dob === undefined ? null : addCalendarMonths(dob, HALF_YEARS_MONTHS);
  return reached !== null && executedDate !== null && executedDate >= reached;
}
