import {
  annualLegacyQcdGiftPlan,
  type PossibleDonor,
  type RecurringGift,
} from '../../../actions/charitableGifts/recurringGift.ts';
import {
  annualLegacyQcdOwnerCharacterPlan,
  type GiftCharacter,
} from '../../../actions/charitableGifts/recurringGiftCharacter.ts';
import { age70HalfDate } from '../../../actions/eligibility/eligibilityContext.ts';
import { addAmount } from '../../../foundation/addAmount.ts';
import type { LegacyQcdCharacterization } from '../../../ira/sourceSeries/capturedYear.ts';
import { dobMonth } from '../../../model/household.ts';
import { isoYear } from '../../../params/civilDates.ts';
import type { StateQcdEvent } from '../../../tax/qcdEventFacts.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { PassCapture } from '../passCapture.ts';
import type { BalanceRow } from '../passState.ts';
import type { RunState } from '../runState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { debitOwnedIra } from './forcedDebits.ts';
import type { OwnedThisYear } from './ownedThisYear.ts';
import type { OwnerRmds } from './ownerRmds.ts';

/** A year's recurring gift out of IRAs. */
export interface RecurringGifts {
  readonly qcd: number;
  /** The part that was paid out of required distributions, and so never reached the household. */
  readonly qcdFromRmd: number;
  readonly qcdIncomeOffset: number;
  readonly qcdNonQualifiedOrdinaryIncome: number;
  readonly qcdFromRmdByOwner: ReadonlyMap<string, number>;
  readonly qcdQualifiedFromRmdByOwner: ReadonlyMap<string, number>;
  /**
   * The part that is excluded from income. Less than the qualified part if deductions for IRA
   * contributions count against it (IRC § 408(d)(8)(A)).
   */
  readonly qcdExcludedFromRmdByOwner: ReadonlyMap<string, number>;
  readonly deferredLegacyQcdDistributions: readonly DeferredGiftDraw[];
}

/** What the recurring gift took out of an IRA beyond required distributions. */
export interface DeferredGiftDraw {
  readonly ownerId: string;
  readonly amount: number;
  readonly producerOccurrenceKey: string;
  readonly sourceAccountId: string;
  readonly mutationOrdinal: number;
}

const NOTHING_GIVEN: RecurringGifts = {
  qcd: 0,
  qcdFromRmd: 0,
  qcdIncomeOffset: 0,
  qcdNonQualifiedOrdinaryIncome: 0,
  qcdFromRmdByOwner: new Map(),
  qcdQualifiedFromRmdByOwner: new Map(),
  qcdExcludedFromRmdByOwner: new Map(),
  deferredLegacyQcdDistributions: [],
};

/**
 * The parts of the recurring gift, by owner, that are still to be assigned to individual draws and
 * distributions.
 */
export interface GiftRemainders {
  readonly nonQualifiedFromRmd: Map<string, number>;
  readonly nonQualifiedBeyondRmd: Map<string, number>;
  readonly ordinaryBeyondRmd: Map<string, number>;
  readonly exclusionBeyondRmd: Map<string, number>;
}

/**
 * Makes the household's recurring gift, unless a gift is planned for this very year. Also opens
 * `iraProRata` for owners with after-tax money in IRAs, even if there is no recurring gift.
 */
export function giveRecurringGift(
  year: YearOfRun,
  state: RunState,
  rmds: OwnerRmds,
  owned: OwnedThisYear,
  preDistributionAggregateIraBalance: ReadonlyMap<string, number>,
  hasNamedQcdRequest: boolean,
  capture: PassCapture | null,
): { readonly gifts: RecurringGifts; readonly remainders: GiftRemainders } {
  const remainders: GiftRemainders = {
    nonQualifiedFromRmd: new Map(),
    nonQualifiedBeyondRmd: new Map(),
    ordinaryBeyondRmd: new Map(),
    exclusionBeyondRmd: new Map(),
  };
  const isGiving = year.plan.strategies.qcdAnnual > 0 && !hasNamedQcdRequest;
  if (!isGiving && state.iraBasisByOwner.size === 0) return { gifts: NOTHING_GIVEN, remainders };

  const gift = giftOf(year, rmds, owned, hasNamedQcdRequest);
  const deferredLegacyQcdDistributions = gift.debitIntents.map(
    ({ balanceIndex, ownerId, amount }): DeferredGiftDraw => {
      const row = year.annualIdKeyedBalances[balanceIndex] as BalanceRow;
      const debit = debitOwnedIra(state, row, amount, 'legacyQcd', 'legacyQcdDistribution');
      return { ...debit, ownerId, amount };
    },
  );
  for (const id of gift.offsetHistoryUnprovableDonorIds) {
    state.namedQcdOffsetHistoryUnprovable.add(id);
  }

  const { rows } = annualLegacyQcdOwnerCharacterPlan({
    ...gift,
    iraBasisByOwner: state.iraBasisByOwner,
    preDistributionAggregateIraBalance,
    qcdSection219ByDonor: state.qcdSection219ByDonor,
    qcdOffsetConsumedByDonor: state.namedQcdOffsetConsumedByDonor,
    preProjectionQcdOffsetUnprovable: preProjectionQcdOffsetUnprovable(
      year,
      state.qcdSection219ByDonor.keys(),
    ),
  });
  for (const row of rows) applyCharacter(row, gift, state, remainders, capture);
  return {
    gifts: {
      qcd: gift.qcd,
      qcdFromRmd: gift.qcdFromRmd,
      qcdIncomeOffset: rows.reduce((sum, row) => sum + row.incomeOffsetDelta, 0),
      qcdNonQualifiedOrdinaryIncome: rows.reduce(
        (sum, row) => sum + row.nonQualifiedOrdinaryIncomeDelta,
        0,
      ),
      qcdFromRmdByOwner: gift.qcdFromRmdByOwner,
      qcdQualifiedFromRmdByOwner: new Map(
        rows.map(({ ownerId, qualifiedFromRmd }) => [ownerId, qualifiedFromRmd]),
      ),
      qcdExcludedFromRmdByOwner: new Map(
        rows.map(({ ownerId, incomeOffsetDelta }) => [ownerId, incomeOffsetDelta]),
      ),
      deferredLegacyQcdDistributions,
    },
    remainders,
  };
}

function giftOf(
  year: YearOfRun,
  rmds: OwnerRmds,
  { isAggregatedIraThisYear }: OwnedThisYear,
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
    ownedIraRmdTotal: rmds.ofIras,
    ownedIraRmdGrossByOwner: rmds.ofIrasByOwner,
    ownerOrder: [
      ...new Set(annualIdKeyedBalances.map(({ account }) => account.ownerPersonId ?? primary.id)),
    ],
    balances: annualIdKeyedBalances.map(({ account, balance }, balanceIndex) => ({
      balanceIndex,
      accountId: account.id,
      ownerId: account.ownerPersonId ?? primary.id,
      isAggregatedIra: isAggregatedIraThisYear(account),
      balance,
    })),
  });
}

/**
 * Returns the donors who may have deducted IRA contributions between 70½ and the start of the
 * projection. It is unknown how much of these deductions was already subtracted from the exclusion
 * of earlier gifts.
 */
function preProjectionQcdOffsetUnprovable(
  { plan, personById, startYear }: YearOfRun,
  donorIds: Iterable<string>,
): ReadonlySet<string> {
  const stated = plan.retirementActionEligibilityFacts?.deductibleIraContributions ?? [];
  const hasDeductedNothingIn = (donorId: string, year: number) => {
    const rows = stated.filter((row) => row.donorPersonId === donorId && row.taxYear === year);
    return rows.length === 1 && rows[0]?.amountCents === 0;
  };
  const unprovable = new Set<string>();
  for (const donorId of donorIds) {
    const halfBirthday = age70HalfDate(personById.get(donorId)?.dob ?? '');
    let year = halfBirthday === null ? startYear : isoYear(halfBirthday);
    while (year < startYear && hasDeductedNothingIn(donorId, year)) year += 1;
    if (year < startYear) unprovable.add(donorId);
  }
  return unprovable;
}

const CAPTURES = {
  exclusionFromRmd: 'qcdExclusionFromRmdByOwner',
  ordinaryFromRmd: 'qcdOrdinaryFromRmdByOwner',
  exclusionBeyondRmd: 'qcdExclusionBeyondRmdByOwner',
  ordinaryBeyondRmd: 'qcdOrdinaryBeyondRmdByOwner',
} as const;

/**
 * Records how an owner's part of the gift is taxed, for the year's distributions and for later
 * gifts.
 */
function applyCharacter(
  row: GiftCharacter,
  { qcdFromRmdByOwner }: RecurringGift,
  state: RunState,
  remainders: GiftRemainders,
  capture: PassCapture | null,
): void {
  const { ownerId } = row;
  const fromRmd = qcdFromRmdByOwner.get(ownerId) ?? 0;
  remainders.nonQualifiedFromRmd.set(ownerId, fromRmd - row.qualifiedFromRmd);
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

export interface CharacterizedGiftDraws {
  readonly taxable: number;
  readonly legacyQcdCharacterizations: readonly LegacyQcdCharacterization[];
  readonly events: readonly StateQcdEvent[];
}

/**
 * Determines how `draws` are taxed. Must be called after the year's distributions are taxed,
 * because they use up after-tax money first.
 */
export function characterizeGiftDraws(
  draws: readonly DeferredGiftDraw[],
  state: RunState,
  remainders: GiftRemainders,
  character: AssumedCharacter,
  capture: PassCapture | null,
): CharacterizedGiftDraws {
  let taxableTotal = 0;
  const legacyQcdCharacterizations: LegacyQcdCharacterization[] = [];
  const events: StateQcdEvent[] = [];
  for (const draw of draws) {
    const { ownerId, amount, producerOccurrenceKey, sourceAccountId } = draw;
    const nonQualified = takeFrom(remainders.nonQualifiedBeyondRmd, ownerId, amount);
    legacyQcdCharacterizations.push({
      producerOccurrenceKey,
      ownerPersonId: ownerId,
      grossAmountPlanDollars: amount,
      nonQualifiedLine7GrossPlanDollars: nonQualified,
    });
    const taxable = nonQualified > 0 ? taxableOf(draw, nonQualified, state, character) : 0;
    taxableTotal += taxable;
    if (taxable > 0 && capture) addAmount(capture.qcdOrdinaryBeyondRmdByOwner, ownerId, taxable);

    const qualified = amount - nonQualified;
    const denied = takeFrom(remainders.ordinaryBeyondRmd, ownerId, qualified);
    const excluded = takeFrom(remainders.exclusionBeyondRmd, ownerId, qualified - denied);
    events.push({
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
  return { taxable: taxableTotal, legacyQcdCharacterizations, events };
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

/** Takes up to `most` of what is left under `key`. Returns what it took. */
export function takeFrom(remainders: Map<string, number>, key: string, most: number): number {
  const left = Math.max(0, remainders.get(key) ?? 0);
  const taken = Math.min(left, most);
  remainders.set(key, left - taken);
  return taken;
}
