/*
 * Decides which of the year's planned charitable gifts can be made, debits them from the account
 * rows and describes them as events for state tax. Evidence gathered for the requests goes into
 * the prerequisites, which `executeAnnualQcds` weighs together with opening balances and the
 * donors' distribution figures. That decision works in ledger cents on values copied into maps;
 * only after it commits does `applyGifts` touch the rows, back in plan dollars. An uncommitted
 * result is still returned, so that its issues can be published.
 */
import {
  executeAnnualQcds,
  type QcdDonorYear,
  type QcdEvidence,
  type QcdExecution,
} from '../../../actions/charitableGifts/executeAnnualQcds.ts';
import { exactPersonalLimit } from '../../../actions/charitableGifts/qcdPersonalLimit.ts';
import {
  evaluateAnnualQcdExecutionPrerequisites,
  type QcdPrerequisites,
} from '../../../actions/charitableGifts/qcdPrerequisites.ts';
import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import {
  ledgerCentsToPlanDollars,
  planDollarsToFlooredLedgerCents,
  planDollarsToLedgerCents,
} from '../../../model/exactCents.ts';
import { asUsdCents, type UsdCents } from '../../../model/fieldKinds.ts';
import type { QualifiedCharitableDistributionRequest } from '../../../model/retirementActions.ts';
import type { StateQcdEvent } from '../../../tax/qcdEventFacts.ts';
import { debitOwnedIra } from '../forcedDistributions/forcedDebits.ts';
import type { PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { personAliveEvidence, priorOffsetEvidence } from './actionEvidence.ts';
import { movedAmount } from './movedAmount.ts';

export interface NamedGifts {
  readonly prerequisites: QcdPrerequisites;
  readonly gifts: QcdExecution;
  /** In the order of the plan's accounts. */
  readonly events: readonly StateQcdEvent[];
}

/**
 * Makes the year's planned gifts, each as far as its IRA can pay. Makes none of them if
 * `executeAnnualQcds` reports an issue. `balancesBefore` contains the balance of each owner's
 * traditional IRAs before the year's distributions and gifts.
 */
export function giveNamedGifts(
  year: YearOfRun,
  state: PassState,
  owners: OwnerRmdPlan,
  balancesBefore: ReadonlyMap<string, number>,
  requests: readonly QualifiedCharitableDistributionRequest[],
  isWholeYear: boolean,
): NamedGifts {
  const prerequisites = evaluateAnnualQcdExecutionPrerequisites(year.year, year.plan, requests, {
    personAliveEvidence: requests.map((request) => personAliveEvidence(year, request)),
    priorQcdOffsetEvidence: requests.flatMap((request) =>
      priorOffsetEvidence(state, year, request),
    ),
  });
  // A donor with several requests gets a single entry, so the required distribution is stated once
  // and not once for each gift.
  const donorIds = new Set(requests.map(({ donorPersonId }) => donorPersonId));
  const sources = requests.map(({ allocation }) => allocation.sourceAccountId);
  const gifts = executeAnnualQcds({
    prerequisites,
    isWholeYear,
    openingBalances: new Map(
      sources.flatMap((id): [string, UsdCents][] => {
        // An account without a row is left out of the map, not entered with 0. The balance is
        // rounded down, so that the cents on offer cannot exceed the dollars held: $250.009 counts
        // as 25,000 cents.
        const row = year.balanceById.get(id);
        return row ? [[id, planDollarsToFlooredLedgerCents(row.balance)]] : [];
      }),
    ),
    donors: new Map(
      Array.from(donorIds, (donorId) => [
        donorId,
        donorYear(state, owners, donorId, balancesBefore.get(donorId) ?? 0),
      ]),
    ),
  });
  if (!gifts.committed && hasReachedUnknownLimit(gifts)) {
    warnOfUnknownLimit(year.year, state.warnings);
  }
  const events = gifts.committed ? applyGifts(year, state, gifts.evidence) : [];
  return { prerequisites, gifts, events };
}

function donorYear(
  { iraBasisByOwner }: PassState,
  { iraRmdRequiredByOwner, iraRmdUnsatisfiedByOwner }: OwnerRmdPlan,
  donorId: string,
  balanceBefore: number,
): QcdDonorYear {
  const rmdRequired = planDollarsToLedgerCents(iraRmdRequiredByOwner.get(donorId) ?? 0);
  // An owner missing from the maps counts as 0. What remains is capped below by what was required:
  // 10,000 required and 12,000 unpaid give 10,000, while 4,000 unpaid stays 4,000.
  const unpaid = planDollarsToLedgerCents(iraRmdUnsatisfiedByOwner.get(donorId) ?? 0);
  return {
    poolBalance: planDollarsToLedgerCents(balanceBefore),
    basis: planDollarsToLedgerCents(iraBasisByOwner.get(donorId) ?? 0),
    rmdRequired,
    rmdRemaining: asUsdCents(Math.min(rmdRequired, unpaid)),
  };
}

function applyGifts(
  year: YearOfRun,
  state: PassState,
  evidence: readonly QcdEvidence[],
): StateQcdEvent[] {
  const events: StateQcdEvent[] = [];
  // The accounts form the outer loop because `events` must follow their order; looping over the
  // evidence first would give the order of the gifts instead.
  for (const row of year.annualIdKeyedBalances) {
    for (const gift of evidence) {
      const { sourceAccountId, actionId, donorPersonId, derivedFacts, executedDate } = gift;
      if (sourceAccountId !== row.account.id || gift.executedAmount === 0) continue;
      // The balance is read here, after the debits for earlier gifts from the same account, and
      // not from the opening figures.
      const amount = movedAmount(gift.executedAmount, row.balance);
      const allocationId = gift.allocations[0]?.allocationId ?? '';
      // The key of this debit becomes the event's id below, which ties the tax event to the debit
      // it describes.
      const { producerOccurrenceKey } = debitOwnedIra(
        state,
        row,
        amount,
        'namedQcd',
        'namedQcdDistribution',
        actionId,
        allocationId,
      );
      const dollars = (cents: UsdCents | undefined) =>
        cents ? ledgerCentsToPlanDollars(cents) : 0;
      // The gross distribution equals the transfer to charity. A gift without a date gets no
      // `transferDate` key at all, rather than one that holds null.
      events.push({
        eventId: producerOccurrenceKey,
        accountId: sourceAccountId,
        ownerPersonId: donorPersonId,
        ...(executedDate !== null && { transferDate: executedDate }),
        transactionKind: 'directQcd',
        grossIraDistribution: amount,
        directCharityTransfer: amount,
        federalExcludedAmount: dollars(derivedFacts?.excludableQcdAmount),
        federalTaxableAmount: dollars(derivedFacts?.taxableQcdAmount),
        otherwiseTaxableAmount: dollars(derivedFacts?.otherwiseTaxableAmountUsed),
        federalBasisAllocated: 0,
        residency: 'unknown',
        splitInterest: false,
        directTransfer: true,
      });
    }
  }
  return events;
}

/**
 * A blocked gift alone does not show the cause, so the year must also lack an exact limit;
 * otherwise the warning could blame the limit for another problem.
 */
const hasReachedUnknownLimit = ({ issues, taxYear }: QcdExecution): boolean =>
  exactPersonalLimit(taxYear) === null && issues.some(({ kind }) => kind === 'postPassBlocked');

function warnOfUnknownLimit(year: number, warnings: Set<string>): void {
  // A set keeps one copy of a text, so calculating the same year again does not repeat the
  // warning.
  warnings.add(
    `A named QCD is scheduled for ${year}, but Corvanta has no sourced QCD limit for that tax year yet, so the gift was not executed and the recurring QCD amount stood down for the year. Plan the gift in a year whose limit is published, or model it with the recurring QCD amount instead.`,
  );
}
