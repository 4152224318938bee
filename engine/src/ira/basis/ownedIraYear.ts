// The Form 8606 of a year, filled in from the household's own records. The program does not use it
// yet: a projection works out the form from what its year moved, in `annualReplay.ts`.

import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import {
  type AccountId,
  type ActionId,
  type AllocationId,
  asPersonId,
  asPositiveUsdCents,
  asUsdCents,
  type PersonId,
  type PositiveUsdCents,
  type UsdCents,
} from '../../model/fieldKinds.ts';
import {
  exactSum,
  isFourDigitYear,
  repetitionGuard,
  requireCents,
  requireNonblankId,
  scheduleGuard,
} from './basisEvidenceFields.ts';
import {
  type AnnualIraAllocationEntry,
  type AnnualIraBasisAllocation,
  type AnnualIraBasisAllocationEvidence,
  type AnnualIraBasisRatio,
  allocateAnnualIraBasis,
  NOT_APPLICABLE_RATIO,
} from './basisLineAllocation.ts';
import {
  type CompleteIraPoolEvidence,
  type OwnedNonRothIraPoolMember,
  validateCompletePool,
  validatePoolMembers,
} from './ownedIraPool.ts';

// Do not reorder the members of the objects that are built here: evidence ids are hashes that
// depend on their order.

/** The figures of a year's Form 8606, in cents. */
export interface AnnualIraBasisFacts {
  /**
   * Basis carried in from earlier years. It is the first term of the numerator.
   */
  readonly openingBasisAmount: UsdCents;
  /**
   * Added to the numerator in full, before the part that was made after the year is taken off
   * again.
   */
  readonly taxYearNondeductibleContributionAmount: UsdCents;
  /** The part of the year's nondeductible contributions that was made after the end of the year. */
  readonly postYearNondeductibleContributionExcludedAmount: UsdCents;
  readonly yearEndApplicablePoolBalanceAmount: UsdCents;
  /**
   * Added to the year-end value, so that money on its way between accounts still counts as part of
   * the pool.
   */
  readonly outstandingRolloverAmount: UsdCents;
  readonly rolloverRepaymentAdjustmentAmount: UsdCents;
  /**
   * Must equal the sum of the `line7Distributions`, to the cent.
   */
  readonly form8606Line7DistributionAmount: UsdCents;
  /**
   * Must equal the sum of the `line8Conversions`, to the cent.
   */
  readonly form8606Line8NetConversionAmount: UsdCents;
}

/**
 * The same facts are given in more than one way on purpose: balances by member and in total,
 * payments by entry and by line. `basisEvidence` refuses the input if the two disagree.
 */
export interface OwnedNonRothIraYearInput {
  readonly ownerPersonId: PersonId;
  readonly ownerWideNonRothIraPoolId: string;
  readonly annualBasisRecordEvidenceId: string;
  readonly taxYear: number;
  /**
   * May come in any order, since the validated list is sorted by account id.
   */
  readonly poolMembers: readonly OwnedNonRothIraPoolMember[];
  readonly completePoolEvidence: CompleteIraPoolEvidence;
  readonly annualFacts: AnnualIraBasisFacts;
  /**
   * Entries of the same action must share a schedule position and differ in their account. An
   * action may not be in this list and in `line8Conversions` at once.
   */
  readonly line7Distributions: readonly AnnualIraAllocationEntry[];
  readonly line8Conversions: readonly AnnualIraAllocationEntry[];
}

/**
 * The checked input together with the figures worked out from it. What is hashed into
 * `basisEvidenceId` is the rest of this object, so two equal records have equal ids.
 */
export interface AnnualOwnedNonRothIraBasisEvidence extends AnnualIraBasisFacts {
  readonly ownerPersonId: PersonId;
  readonly ownerWideNonRothIraPoolId: string;
  readonly completePoolEvidence: CompleteIraPoolEvidence;
  readonly annualBasisRecordEvidenceId: string;
  readonly taxYear: number;
  readonly poolMembers: readonly OwnedNonRothIraPoolMember[];
  /**
   * Not capped: it can exceed the denominator when the pool has lost value. Only the ratio is held
   * to 1.
   */
  readonly basisNumeratorAmount: UsdCents;
  readonly line6AdjustedYearEndAndRolloverAmount: UsdCents;
  readonly annualBasisDenominatorAmount: UsdCents;
  readonly annualBasisRatio: AnnualIraBasisRatio;
  /**
   * Repeated in the segments of the withdrawals, which leads from a taxed amount back to the facts
   * behind it.
   */
  readonly basisEvidenceId: string;
}

/** A part of one distribution that is taxed in one way. */
interface OwnedIraTaxCharacterSegment {
  readonly actionId: ActionId;
  readonly allocationId: AllocationId;
  readonly sourceAccountId: AccountId;
  readonly sourceClass: 'ownedNonRothIra';
  readonly kind: 'basisReturn' | 'ordinaryIncome';
  readonly amount: PositiveUsdCents;
  /**
   * Names both steps that led to the amount: the ratio of the pool and the allocation of the line.
   */
  readonly characterEvidence: {
    readonly rule: 'ownerWideAnnualIraBasisAllocation';
    readonly allocationId: AllocationId;
    readonly basisEvidenceId: string;
    readonly allocationEvidenceId: string;
    readonly segmentAmount: PositiveUsdCents;
  };
}

/**
 * `basisRecoveredAmount` and `ordinaryIncomeAmount` are copied from the allocation, and
 * `taxCharacter` states the same two amounts as segments, without those that are zero.
 */
interface OwnedIraWithdrawalClassification {
  readonly actionId: ActionId;
  readonly allocationId: AllocationId;
  readonly sourceAccountId: AccountId;
  readonly subtype: OwnedNonRothIraPoolMember['subtype'];
  readonly executedAmount: PositiveUsdCents;
  readonly basisRecoveredAmount: UsdCents;
  readonly ordinaryIncomeAmount: UsdCents;
  readonly taxCharacter: readonly OwnedIraTaxCharacterSegment[];
}

export interface OwnedNonRothIraYear {
  readonly annualBasisEvidence: AnnualOwnedNonRothIraBasisEvidence;
  readonly line7AllocationEvidence: AnnualIraBasisAllocationEvidence;
  readonly line8AllocationEvidence: AnnualIraBasisAllocationEvidence;
  readonly withdrawals: readonly OwnedIraWithdrawalClassification[];
}

/**
 * Determines how much of each distribution from an owner's traditional IRAs in a year is a return of
 * money that was taxed before (IRC §§ 72(e)(8) and 408(d)), to the cent and in the manner of Form
 * 8606.
 */
export function classifyOwnedNonRothIraAnnualWithdrawals(
  input: OwnedNonRothIraYearInput,
): OwnedNonRothIraYear {
  // Comes first because it does the checking of the input and yields the one ratio that both lines
  // share. The raw entries are used below only after they have passed here.
  const annualBasisEvidence = basisEvidence(input);
  const line = {
    poolId: annualBasisEvidence.ownerWideNonRothIraPoolId,
    taxYear: annualBasisEvidence.taxYear,
    annualBasisRatio: annualBasisEvidence.annualBasisRatio,
  };
  // Both lines are allocated with the same ratio but rounded apart from each other, which is why
  // their sum has to be checked afterwards.
  const line8AllocationEvidence = allocateAnnualIraBasis({
    ...line,
    calculationScope: 'form8606Line8NetConversions',
    annualGrossAmount: annualBasisEvidence.form8606Line8NetConversionAmount,
    entries: input.line8Conversions,
  });
  const line7AllocationEvidence = allocateAnnualIraBasis({
    ...line,
    calculationScope: 'form8606Line7Distributions',
    annualGrossAmount: annualBasisEvidence.form8606Line7DistributionAmount,
    entries: input.line7Distributions,
  });
  // Summed as a bigint, so that the comparison with the basis is exact.
  const recovered = exactSum([
    line7AllocationEvidence.annualNontaxableBasisAmount,
    line8AllocationEvidence.annualNontaxableBasisAmount,
  ]);
  // With a basis of 1 and a denominator of 2, one cent on each line gives two halves that both
  // round up to 1. The sum of 2 is more than the basis, and the year is refused rather than one of
  // the lines adjusted.
  if (recovered > BigInt(annualBasisEvidence.basisNumeratorAmount)) {
    throw new RangeError(
      'Independent Form 8606 line rounding cannot recover more than annual IRA basis',
    );
  }
  return Object.freeze({
    annualBasisEvidence,
    line7AllocationEvidence,
    line8AllocationEvidence,
    withdrawals: classifyWithdrawals(annualBasisEvidence, line7AllocationEvidence),
  });
}

/**
 * Checks the ids and the year first, then the pool, then the amounts, then the single entries.
 * Later steps rely on earlier ones: the facts are compared with the validated pool, and the
 * entries with its accounts. The order also decides which message an input with several faults
 * gets.
 */
function basisEvidence(input: OwnedNonRothIraYearInput): AnnualOwnedNonRothIraBasisEvidence {
  const ownerPersonId = asPersonId(input.ownerPersonId);
  const ownerWideNonRothIraPoolId = requireNonblankId(
    input.ownerWideNonRothIraPoolId,
    'Owner-wide non-Roth IRA pool ID',
  );
  const annualBasisRecordEvidenceId = requireNonblankId(
    input.annualBasisRecordEvidenceId,
    'Annual IRA basis-record evidence ID',
  );
  const { taxYear } = input;
  if (!isFourDigitYear(taxYear)) {
    throw new RangeError('Owned non-Roth IRA tax year must be a four-digit year');
  }
  // From here on, the validated list is used and not the one in the input. It is in a fixed order,
  // so the order in which a caller gives the members cannot change the id.
  const poolMembers = validatePoolMembers(input.poolMembers, ownerPersonId);
  const completePoolEvidence = validateCompletePool(input.completePoolEvidence, {
    ownerPersonId,
    ownerWideNonRothIraPoolId,
    taxYear,
    members: poolMembers,
  });
  // Reads the entries only for their sums. Who they belong to and when they took place is left to
  // `checkActivity`.
  const facts = validateFacts(input, completePoolEvidence);
  checkActivity(input, completePoolEvidence);
  const figures = ratioFigures(facts);
  // The hash takes its parts by position. `Object.values` passes the figures in the order in which
  // `ratioFigures` returns them, so adding a figure there changes the ids as much as reordering
  // would.
  return Object.freeze({
    ownerPersonId,
    ownerWideNonRothIraPoolId,
    completePoolEvidence,
    annualBasisRecordEvidenceId,
    taxYear,
    poolMembers,
    ...facts,
    ...figures,
    basisEvidenceId: deriveActionStructuralId('owned-non-roth-ira-annual-basis', [
      ownerPersonId,
      ownerWideNonRothIraPoolId,
      completePoolEvidence,
      annualBasisRecordEvidenceId,
      taxYear,
      poolMembers,
      facts,
      ...Object.values(figures),
    ]),
  });
}

/**
 * Returns a new object with the members in a fixed order, because the object goes into the hash as
 * a whole. Extra members of the input are left behind in this way.
 */
function validateFacts(
  { annualFacts, line7Distributions, line8Conversions }: OwnedNonRothIraYearInput,
  completePool: CompleteIraPoolEvidence,
): AnnualIraBasisFacts {
  const openingBasisAmount = asUsdCents(annualFacts.openingBasisAmount);
  const contributed = asUsdCents(annualFacts.taxYearNondeductibleContributionAmount);
  const excluded = asUsdCents(annualFacts.postYearNondeductibleContributionExcludedAmount);
  // Equality is allowed: if all contributions were made after the year, they cancel out and the
  // opening basis is the whole numerator.
  if (excluded > contributed) {
    throw new RangeError(
      'Post-year excluded IRA contributions cannot exceed tax-year nondeductible contributions',
    );
  }
  const yearEnd = asUsdCents(annualFacts.yearEndApplicablePoolBalanceAmount);
  if (yearEnd !== completePool.yearEndApplicablePoolBalanceAmount) {
    throw new RangeError('Annual IRA basis facts must match the complete pool year-end aggregate');
  }
  const rollovers = asUsdCents(annualFacts.outstandingRolloverAmount);
  const repayments = asUsdCents(annualFacts.rolloverRepaymentAdjustmentAmount);
  if (BigInt(repayments) > exactSum([yearEnd, rollovers])) {
    throw new RangeError(
      'IRA rollover repayment adjustment cannot exceed year-end value plus rollovers',
    );
  }
  const line7 = asUsdCents(annualFacts.form8606Line7DistributionAmount);
  // An entry that is left out would make the line too small without any other sign, so the entries
  // have to account for the line completely. An empty list fits a line of 0.
  if (sumActivity(line7Distributions, 'Form 8606 line-7 activity') !== line7) {
    throw new RangeError('Complete line-7 activity must equal the Form 8606 line-7 amount');
  }
  const line8 = asUsdCents(annualFacts.form8606Line8NetConversionAmount);
  if (sumActivity(line8Conversions, 'Form 8606 line-8 activity') !== line8) {
    throw new RangeError('Complete line-8 activity must equal the Form 8606 line-8 amount');
  }
  return {
    openingBasisAmount,
    taxYearNondeductibleContributionAmount: contributed,
    postYearNondeductibleContributionExcludedAmount: excluded,
    yearEndApplicablePoolBalanceAmount: yearEnd,
    outstandingRolloverAmount: rollovers,
    rolloverRepaymentAdjustmentAmount: repayments,
    form8606Line7DistributionAmount: line7,
    form8606Line8NetConversionAmount: line8,
  };
}

/**
 * Adds exactly and only then requires the total to be a valid amount in cents. The label names the
 * line if it is not.
 */
function sumActivity(entries: readonly AnnualIraAllocationEntry[], label: string): UsdCents {
  return requireCents(exactSum(entries.map(({ grossAmount }) => asUsdCents(grossAmount))), label);
}

/**
 * Checks what the sums cannot show: that the entries belong to the pool, that none is there twice,
 * and that the actions have a consistent order in time. The guards remember what they have seen,
 * so one set of them has to serve both lines.
 */
function checkActivity(
  { line7Distributions, line8Conversions }: OwnedNonRothIraYearInput,
  { accountIds }: CompleteIraPoolEvidence,
): void {
  const poolAccountIds: ReadonlySet<string> = new Set(accountIds);
  const line7ActionIds = new Set(line7Distributions.map(({ actionId }) => actionId));
  const refuseAllocation = repetitionGuard(
    'An IRA action allocation cannot appear in both annual line ledgers',
  );
  const refuseSource = repetitionGuard(
    'One IRA action cannot allocate the same source account more than once',
  );
  const checkPlace = scheduleGuard({
    actionInTwoPlaces: 'Every allocation from one IRA action must share its schedule position',
    placeOfTwoActions: 'Different IRA actions cannot occupy the same annual schedule position',
  });
  // The order matters for the message. An allocation repeated on the other line also belongs to a
  // shared action, and the guards have to run first for the repetition to be reported as such.
  const check = (entry: AnnualIraAllocationEntry, isOfOtherLine: boolean) => {
    if (!poolAccountIds.has(entry.sourceAccountId)) {
      throw new RangeError('Every annual IRA activity source must belong to the owner-wide pool');
    }
    refuseAllocation(entry.actionId, entry.allocationId);
    refuseSource(entry.actionId, entry.sourceAccountId);
    if (isOfOtherLine) {
      throw new RangeError('One IRA action cannot appear in both annual line scopes');
    }
    checkPlace(entry);
  };
  for (const entry of line7Distributions) check(entry, false);
  for (const entry of line8Conversions) check(entry, line7ActionIds.has(entry.actionId));
}

/** Lines 5, 6 and 9 of the form, and the ratio of line 5 to line 9, which is at most 1. */
function ratioFigures(
  facts: AnnualIraBasisFacts,
): Pick<
  AnnualOwnedNonRothIraBasisEvidence,
  | 'basisNumeratorAmount'
  | 'line6AdjustedYearEndAndRolloverAmount'
  | 'annualBasisDenominatorAmount'
  | 'annualBasisRatio'
> {
  // For example, 1,000,000 + 100,000 - 40,000 = 1,060,000. The subtraction is done in bigints, and
  // `requireCents` turns the result back into an amount.
  const basisNumeratorAmount = requireCents(
    exactSum([facts.openingBasisAmount, facts.taxYearNondeductibleContributionAmount]) -
      BigInt(facts.postYearNondeductibleContributionExcludedAmount),
    'Annual IRA basis numerator',
  );
  const line6AdjustedYearEndAndRolloverAmount = requireCents(
    exactSum([facts.yearEndApplicablePoolBalanceAmount, facts.outstandingRolloverAmount]) -
      BigInt(facts.rolloverRepaymentAdjustmentAmount),
    'IRA adjusted line-6 amount',
  );
  // Money paid out during the year is no longer in the year-end value. It is added back so that
  // the basis is spread over what was in the pool before the payments.
  const annualBasisDenominatorAmount = requireCents(
    exactSum([
      line6AdjustedYearEndAndRolloverAmount,
      facts.form8606Line7DistributionAmount,
      facts.form8606Line8NetConversionAmount,
    ]),
    'Annual IRA basis denominator',
  );
  // Without money in the pool or paid from it, there is no ratio and the basis stays in the
  // numerator. Otherwise the ratio is kept as two whole numbers, and no rounding happens before
  // the lines are allocated. With a basis of 900 and a denominator of 400 it is 400/400, as a
  // payment cannot return more than itself.
  return {
    basisNumeratorAmount,
    line6AdjustedYearEndAndRolloverAmount,
    annualBasisDenominatorAmount,
    annualBasisRatio:
      annualBasisDenominatorAmount === 0
        ? NOT_APPLICABLE_RATIO
        : Object.freeze({
            representation: 'exactMinorUnitRational',
            numeratorMinorUnits: asUsdCents(
              Math.min(basisNumeratorAmount, annualBasisDenominatorAmount),
            ),
            denominatorMinorUnits: annualBasisDenominatorAmount,
            intermediateArithmetic: 'bigintRational',
          }),
  };
}

function classifyWithdrawals(
  { poolMembers, basisEvidenceId }: AnnualOwnedNonRothIraBasisEvidence,
  { allocations, allocationEvidenceId }: AnnualIraBasisAllocationEvidence,
): readonly OwnedIraWithdrawalClassification[] {
  const withdrawals = allocations.map((allocation) => {
    const { actionId, allocationId, sourceAccountId, grossAmount } = allocation;
    const member = poolMembers.find((candidate) => candidate.sourceAccountId === sourceAccountId);
    // `checkActivity` has refused accounts from outside the pool by now. A miss is therefore an
    // inconsistency within the program and not a bad input, hence `Error` and not `RangeError`.
    if (member === undefined) {
      throw new Error('Canonical IRA allocation lost its pool-member binding');
    }
    return Object.freeze({
      actionId,
      allocationId,
      sourceAccountId,
      subtype: member.subtype,
      executedAmount: grossAmount,
      basisRecoveredAmount: allocation.allocatedBasisAmount,
      ordinaryIncomeAmount: allocation.taxableAmount,
      taxCharacter: taxCharacter(allocation, basisEvidenceId, allocationEvidenceId),
    });
  });
  return Object.freeze(withdrawals);
}

/**
 * Gives one or two segments that add up to the gross amount, the return of basis before the
 * income.
 */
function taxCharacter(
  allocation: AnnualIraBasisAllocation,
  basisEvidenceId: string,
  allocationEvidenceId: string,
): readonly OwnedIraTaxCharacterSegment[] {
  const { actionId, allocationId, sourceAccountId } = allocation;
  const segment = (kind: OwnedIraTaxCharacterSegment['kind'], amount: UsdCents) => {
    // An empty array vanishes in the `flat` below. A part of 0 has to go before the next line,
    // because a segment holds a positive amount.
    if (amount === 0) return [];
    const segmentAmount = asPositiveUsdCents(amount);
    return Object.freeze({
      actionId,
      allocationId,
      sourceAccountId,
      sourceClass: 'ownedNonRothIra' as const,
      kind,
      amount: segmentAmount,
      characterEvidence: Object.freeze({
        rule: 'ownerWideAnnualIraBasisAllocation' as const,
        allocationId,
        basisEvidenceId,
        allocationEvidenceId,
        segmentAmount,
      }),
    });
  };
  // `flat` leaves the segment objects as they are and drops the empty arrays. A payment made
  // wholly of income thus has a single segment.
  const segments = [
    segment('basisReturn', allocation.allocatedBasisAmount),
    segment('ordinaryIncome', allocation.taxableAmount),
  ].flat();
  return Object.freeze(segments);
}
