import {
  annualLegacyQcdGiftPlan,
  type PossibleDonor,
  type RecurringGift,
} from '../../../actions/charitableGifts/recurringGift.ts';
import { annualLegacyQcdOwnerCharacterPlan } from '../../../actions/charitableGifts/recurringGiftCharacter.ts';
import { addAmount } from '../../../foundation/addAmount.ts';
import { dobMonth, dobYear } from '../../../model/household.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { PassCapture } from '../passCapture.ts';
import type { BalanceRow } from '../passState.ts';
import type { RunState } from '../runState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { debitOwnedIra } from './forcedDebits.ts';
import type { DeferredGiftDraw, ForcedDistributions } from './forcedDistributions.ts';

/** By owner, what is left to give to their draws and distributions. */
export interface GiftRemainders {
  readonly nonQualifiedFromRmd: Map<string, number>;
  readonly nonQualifiedBeyondRmd: Map<string, number>;
  readonly ordinaryBeyondRmd: Map<string, number>;
  readonly exclusionBeyondRmd: Map<string, number>;
}

/** Gives what the household gives every year, and opens the year of IRAs with after-tax money. */
export function giveRecurringGift(
  year: YearOfRun,
  state: RunState,
  forced: ForcedDistributions,
  preDistributionAggregateIraBalance: ReadonlyMap<string, number>,
  hasNamedQcdRequest: boolean,
  capture: PassCapture | null,
): GiftRemainders {
  const remainders: GiftRemainders = {
    nonQualifiedFromRmd: new Map(),
    nonQualifiedBeyondRmd: new Map(),
    ordinaryBeyondRmd: new Map(),
    exclusionBeyondRmd: new Map(),
  };
  const isGiving = year.plan.strategies.qcdAnnual > 0 && !hasNamedQcdRequest;
  if (!isGiving && state.iraBasisByOwner.size === 0) return remainders;

  const gift = giftOf(year, forced, hasNamedQcdRequest);
  for (const { balanceIndex, ownerId, amount } of gift.debitIntents) {
    const row = year.annualIdKeyedBalances[balanceIndex] as BalanceRow;
    const debit = debitOwnedIra(state, row, amount, 'legacyQcd', 'legacyQcdDistribution');
    forced.deferredLegacyQcdDistributions.push({ ...debit, ownerId, amount });
  }
  forced.qcd = gift.qcd;
  forced.qcdFromRmd = gift.qcdFromRmd;
  forced.qcdFromRmdByOwner = gift.qcdFromRmdByOwner;
  forced.qcdGrossByOwner = gift.qcdGrossByOwner;
  for (const id of gift.offsetHistoryUnprovableDonorIds) {
    state.namedQcdOffsetHistoryUnprovable.add(id);
  }

  const { rows } = annualLegacyQcdOwnerCharacterPlan({
    ...gift,
    iraBasisByOwner: state.iraBasisByOwner,
    preDistributionAggregateIraBalance,
    qcdSection219ByDonor: state.qcdSection219ByDonor,
    qcdOffsetConsumedByDonor: state.namedQcdOffsetConsumedByDonor,
    preProjectionQcdOffsetUnprovable: preProjectionQcdOffsetUnprovable(year),
  });
  for (const row of rows) {
    const { ownerId, qualifiedFromRmd } = row;
    forced.qcdIncomeOffset += row.incomeOffsetDelta;
    forced.qcdNonQualifiedOrdinaryIncome += row.nonQualifiedOrdinaryIncomeDelta;
    forced.qcdQualifiedFromRmdByOwner.set(ownerId, qualifiedFromRmd);
    const fromRmd = gift.qcdFromRmdByOwner.get(ownerId) ?? 0;
    remainders.nonQualifiedFromRmd.set(ownerId, fromRmd - qualifiedFromRmd);
    remainders.nonQualifiedBeyondRmd.set(ownerId, row.nonQualifiedBeyondRmd);
    if (row.qcdOffsetConsumedWrite !== null) {
      state.namedQcdOffsetConsumedByDonor.set(ownerId, row.qcdOffsetConsumedWrite);
    }
    if (row.iraProRataWrite !== null) state.iraProRata.set(ownerId, row.iraProRataWrite);
    for (const { target, value } of row.cashFlowWrites) {
      if (target === 'ordinaryBeyondRmd' || target === 'exclusionBeyondRmd') {
        remainders[target].set(ownerId, value);
      }
      capture?.[CAPTURES[target]].set(ownerId, value);
    }
  }
  return remainders;
}

const CAPTURES = {
  exclusionFromRmd: 'qcdExclusionFromRmdByOwner',
  ordinaryFromRmd: 'qcdOrdinaryFromRmdByOwner',
  exclusionBeyondRmd: 'qcdExclusionBeyondRmdByOwner',
  ordinaryBeyondRmd: 'qcdOrdinaryBeyondRmdByOwner',
} as const;

function giftOf(
  year: YearOfRun,
  forced: ForcedDistributions,
  hasNamedQcdRequest: boolean,
): RecurringGift {
  const { plan, primary, annualIdKeyedBalances } = year;
  return annualLegacyQcdGiftPlan({
    qcdAnnual: plan.strategies.qcdAnnual,
    hasNamedQcdRequest,
    people: plan.household.people.map(
      ({ id, dob }): PossibleDonor => ({
        ...year.stateOf(id),
        personId: id,
        birthMonth: dobMonth(dob),
      }),
    ),
    perDonorLimit: year.pack.rmd.qcdAnnualLimit * year.limitGrowth,
    inflFactor: year.inflFactor,
    ownedIraRmdTotal: forced.ownedIraRmdTotal,
    ownedIraRmdGrossByOwner: forced.ownedIraRmdGrossByOwner,
    ownerOrder: [
      ...new Set(annualIdKeyedBalances.map(({ account }) => account.ownerPersonId ?? primary.id)),
    ],
    balances: annualIdKeyedBalances.map(({ account, balance }, balanceIndex) => ({
      balanceIndex,
      accountId: account.id,
      ownerId: account.ownerPersonId ?? primary.id,
      isAggregatedIra: forced.isAggregatedIraThisYear(account),
      balance,
    })),
  });
}

/** Who could give before the projection began, so that nobody knows what their gifts used up. */
function preProjectionQcdOffsetUnprovable({ plan, startYear }: YearOfRun): ReadonlySet<string> {
  const lastDonorMonth = (startYear - 1 - 70) * 12 + 5;
  return new Set(
    plan.household.people
      .filter(({ dob }) => dobYear(dob) * 12 + dobMonth(dob) - 1 <= lastDonorMonth)
      .map(({ id }) => id),
  );
}

/** Says how the gift's own draws are taxed, once the year's distributions have taken their share. */
export function characterizeGiftDraws(
  state: RunState,
  forced: ForcedDistributions,
  remainders: GiftRemainders,
  character: AssumedCharacter,
  capture: PassCapture | null,
): void {
  for (const draw of forced.deferredLegacyQcdDistributions) {
    const { ownerId, amount, producerOccurrenceKey, sourceAccountId } = draw;
    const nonQualified = takeFrom(remainders.nonQualifiedBeyondRmd, ownerId, amount);
    forced.legacyQcdCharacterizations.push({
      producerOccurrenceKey,
      ownerPersonId: ownerId,
      grossAmountPlanDollars: amount,
      nonQualifiedLine7GrossPlanDollars: nonQualified,
    });
    const taxable = nonQualified > 0 ? taxableOf(draw, nonQualified, state, character) : 0;
    forced.qcdNonQualifiedOrdinaryIncome += taxable;
    if (taxable > 0 && capture) addAmount(capture.qcdOrdinaryBeyondRmdByOwner, ownerId, taxable);

    const qualified = amount - nonQualified;
    const denied = takeFrom(remainders.ordinaryBeyondRmd, ownerId, qualified);
    const excluded = takeFrom(remainders.exclusionBeyondRmd, ownerId, qualified - denied);
    forced.stateQcdEvents.push({
      eventId: producerOccurrenceKey,
      accountId: sourceAccountId,
      ownerPersonId: ownerId,
      grossIraDistribution: amount,
      directCharityTransfer: amount,
      federalExcludedAmount: excluded,
      federalTaxableAmount: denied + taxable,
      federalBasisAllocated: nonQualified - taxable,
      transactionKind: 'directQcd',
      residency: 'unknown',
      splitInterest: false,
      directTransfer: true,
    });
    capture?.qcdBeyondRmdCharacterByOccurrence.push({
      ownerId,
      sourceAccountId,
      exclusion: excluded,
      ordinary: denied + taxable,
    });
  }
}

function taxableOf(
  draw: DeferredGiftDraw,
  nonQualified: number,
  state: RunState,
  character: AssumedCharacter,
): number {
  const { ownerId } = draw;
  const pool = state.iraProRata.get(ownerId);
  if (pool === undefined) {
    character.noteTaxable(ownerId, nonQualified, 'distributions');
    return nonQualified;
  }
  const { taxable, next } = character.split(pool, nonQualified, {
    ...draw,
    ownerPersonId: ownerId,
    calculationScope: 'form8606Line7Distributions',
    occurrenceKind: 'legacyQcd',
  });
  state.iraProRata.set(ownerId, next);
  return taxable;
}

/** Takes up to so much of what is left under a key. */
export function takeFrom(remainders: Map<string, number>, key: string, most: number): number {
  const left = Math.max(0, remainders.get(key) ?? 0);
  const taken = Math.min(left, most);
  remainders.set(key, left - taken);
  return taken;
}
