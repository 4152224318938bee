/*
 * Splits one yearly line of gross amounts into untaxed and taxable cents, entry by entry, and
 * returns a frozen record with a structural id. The ratio, the entries, their schedule and their
 * sum are checked before any money is divided. The untaxed total is then fixed for the line as a
 * whole and only afterwards shared out, so the parts add up to it to the cent. Leftover cents are
 * handed out in array order, so the entries must be sorted first. Products of two cent amounts are
 * computed in bigint, because they can exceed what a number holds exactly.
 */
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import { exactCentProRataNearestHalfUp } from '../../model/exactCents.ts';
import {
  type AccountId,
  type ActionId,
  type AllocationId,
  asAccountId,
  asActionId,
  asAllocationId,
  asPositiveUsdCents,
  asUsdCents,
  type PositiveUsdCents,
  type UsdCents,
} from '../../model/fieldKinds.ts';
import { formatCivilDate, parseCivilIsoDate } from '../../params/civilDates.ts';
import {
  exactSum,
  isFourDigitYear,
  repetitionGuard,
  requireNonblankId,
  scheduleGuard,
} from './basisEvidenceFields.ts';

// Do not reorder the members of the objects that are built here: evidence ids are hashes that
// depend on their order.

/**
 * The fraction of an owner's traditional IRAs that was taxed before: Form 8606, line 10. Numerator
 * and denominator are cents.
 */
export interface AnnualIraBasisRatio {
  /**
   * Decides which of two shapes the ratio has: a positive denominator with `bigintRational`, or
   * zero over zero with `notApplicable`. `validateRatio` refuses mixtures.
   */
  readonly representation: 'exactMinorUnitRational' | 'notApplicableZeroDenominator';
  readonly numeratorMinorUnits: UsdCents;
  readonly denominatorMinorUnits: UsdCents;
  readonly intermediateArithmetic: 'bigintRational' | 'notApplicable';
}

/** One distribution or conversion of one account. */
export interface AnnualIraAllocationEntry {
  readonly actionId: string;
  readonly allocationId: string;
  readonly sourceAccountId: string;
  /** `YYYY-MM-DD` in the tax year. Entries with null come after all that have a date. */
  readonly scheduledDate: string | null;
  readonly scheduledSequence: number;
  /**
   * Zero is accepted, but such an entry gets no allocation in the result.
   */
  readonly grossAmount: number;
}

export type AnnualIraCalculationScope =
  'form8606Line7Distributions' | 'form8606Line8NetConversions';

export interface AnnualIraBasisAllocationInput {
  readonly poolId: string;
  readonly taxYear: number;
  readonly calculationScope: AnnualIraCalculationScope;
  readonly annualBasisRatio: AnnualIraBasisRatio;
  /**
   * Must equal the sum of the entries' gross amounts exactly, or the allocation throws.
   */
  readonly annualGrossAmount: number;
  readonly entries: readonly AnnualIraAllocationEntry[];
}

export interface AnnualIraBasisAllocation {
  readonly actionId: ActionId;
  readonly allocationId: AllocationId;
  readonly sourceAccountId: AccountId;
  readonly scheduledDate: string | null;
  readonly scheduledSequence: number;
  readonly grossAmount: PositiveUsdCents;
  readonly baseFloorBasisMinorUnits: UsdCents;
  /**
   * `baseFloorBasisMinorUnits` plus `residualCentAwarded`.
   */
  readonly allocatedBasisAmount: UsdCents;
  readonly taxableAmount: UsdCents;
  /**
   * The fraction of a cent that was lost by rounding down, as a numerator over the ratio's
   * denominator.
   */
  readonly fractionalBasisRemainderNumerator: UsdCents;
  readonly residualCentEligible: boolean;
  readonly residualCentAwarded: 0 | 1;
}

export interface AnnualIraBasisAllocationEvidence {
  readonly poolId: string;
  readonly taxYear: number;
  readonly calculationScope: AnnualIraCalculationScope;
  readonly annualBasisRatio: AnnualIraBasisRatio;
  readonly annualGrossAmount: UsdCents;
  readonly annualNontaxableBasisAmount: UsdCents;
  readonly annualTaxableAmount: UsdCents;
  readonly annualBasisQuantization: 'nearestCentHalfUp';
  readonly residualAllocationOrder: 'scheduledDateThenSequenceThenActionIdThenAllocationId';
  /**
   * In the order in which leftover cents were handed out. Empty if the gross is zero.
   */
  readonly allocations: readonly AnnualIraBasisAllocation[];
  readonly allocationEvidenceId: string;
}

/**
 * Shares out the basis that comes back untaxed on one line of an owner's Form 8606. The line is
 * rounded to the nearest cent, and its entries are rounded down. The cents that are left over go to
 * the earliest entries that lost a part of a cent.
 */
export function allocateAnnualIraBasis(
  input: AnnualIraBasisAllocationInput,
): AnnualIraBasisAllocationEvidence {
  const { poolId, taxYear, calculationScope } = input;
  requireNonblankId(poolId, 'Annual IRA pool ID');
  if (!isFourDigitYear(taxYear)) {
    throw new RangeError('Annual IRA allocation tax year must be a four-digit year');
  }
  if (
    calculationScope !== 'form8606Line7Distributions' &&
    calculationScope !== 'form8606Line8NetConversions'
  ) {
    throw new RangeError('Annual IRA allocation scope is unsupported');
  }
  const ratio = validateRatio(input.annualBasisRatio);
  const gross = asUsdCents(input.annualGrossAmount);
  // Validation comes first because sorting needs the `chronologyKey` that it adds. `map` makes a
  // new array, so the sort does not disturb the caller's list.
  const entries = input.entries.map((entry) => validateEntry(entry, taxYear)).sort(compareEntries);
  checkSchedule(entries);
  // Both sides must be bigint: a bigint is never strictly equal to a number, so without the
  // conversion every input would be refused.
  if (exactSum(entries.map(({ grossAmount }) => grossAmount)) !== BigInt(gross)) {
    throw new RangeError('Annual IRA allocation entries must exactly equal the bound annual gross');
  }

  const nontaxable = nontaxableTotal(gross, ratio);
  const allocations = allocateEntries(entries, ratio, nontaxable);
  return Object.freeze({
    poolId,
    taxYear,
    calculationScope,
    annualBasisRatio: ratio,
    annualGrossAmount: gross,
    annualNontaxableBasisAmount: asUsdCents(nontaxable),
    annualTaxableAmount: asUsdCents(gross - nontaxable),
    annualBasisQuantization: 'nearestCentHalfUp',
    residualAllocationOrder: 'scheduledDateThenSequenceThenActionIdThenAllocationId',
    allocations,
    allocationEvidenceId: deriveActionStructuralId('annual-ira-basis-allocation', [
      calculationScope,
      poolId,
      taxYear,
      ratio,
      gross,
      allocations,
    ]),
  });
}

/**
 * Returns the shared constant or a frozen copy with a fixed member order, not the caller's object.
 * The ratio goes into the evidence id, which therefore does not depend on how the caller built it.
 */
export function validateRatio(ratio: AnnualIraBasisRatio): AnnualIraBasisRatio {
  const { representation, intermediateArithmetic } = ratio;
  if (
    representation !== 'exactMinorUnitRational' &&
    representation !== 'notApplicableZeroDenominator'
  ) {
    throw new RangeError('Annual IRA basis ratio representation is unsupported');
  }
  const numerator = asUsdCents(ratio.numeratorMinorUnits);
  if (representation === 'notApplicableZeroDenominator') {
    if (
      numerator !== 0 ||
      ratio.denominatorMinorUnits !== 0 ||
      intermediateArithmetic !== 'notApplicable'
    ) {
      throw new RangeError(
        'A not-applicable annual IRA ratio requires literal zero numerator and denominator',
      );
    }
    return NOT_APPLICABLE_RATIO;
  }
  const denominator = asPositiveUsdCents(ratio.denominatorMinorUnits);
  // A numerator above the denominator would make more untaxed than was paid out: at 3/2, a gross
  // of 100 would give 150.
  if (intermediateArithmetic !== 'bigintRational' || numerator > denominator) {
    throw new RangeError('An exact annual IRA basis ratio requires 0 <= numerator <= denominator');
  }
  return Object.freeze({
    representation,
    numeratorMinorUnits: numerator,
    denominatorMinorUnits: denominator,
    intermediateArithmetic,
  });
}

/** Used if line 9 of Form 8606, the denominator, is 0. */
export const NOT_APPLICABLE_RATIO: AnnualIraBasisRatio = Object.freeze({
  representation: 'notApplicableZeroDenominator',
  numeratorMinorUnits: asUsdCents(0),
  denominatorMinorUnits: asUsdCents(0),
  intermediateArithmetic: 'notApplicable',
});

interface ScheduledEntry {
  readonly actionId: ActionId;
  readonly allocationId: AllocationId;
  readonly sourceAccountId: AccountId;
  readonly scheduledDate: string | null;
  readonly scheduledSequence: number;
  readonly grossAmount: UsdCents;
  /** Sorts entries by time. */
  readonly chronologyKey: string;
}

export function validateEntry(entry: AnnualIraAllocationEntry, taxYear: number): ScheduledEntry {
  const { scheduledDate, scheduledSequence } = entry;
  const ids = {
    actionId: asActionId(entry.actionId),
    allocationId: asAllocationId(entry.allocationId),
    sourceAccountId: asAccountId(entry.sourceAccountId),
  };
  const grossAmount = asUsdCents(entry.grossAmount);
  if (!Number.isSafeInteger(scheduledSequence) || scheduledSequence <= 0) {
    throw new RangeError('Annual IRA allocation sequence must be a positive safe integer');
  }
  // If the date cannot be parsed, `?.` yields undefined, which differs from the tax year too. One
  // test thus refuses both malformed dates and dates in another year.
  if (scheduledDate !== null && parseCivilIsoDate(scheduledDate)?.year !== taxYear) {
    throw new RangeError(
      'Annual IRA allocation date must be a canonical civil date in the tax year',
    );
  }
  // In 2030 an entry without a date gets `2030-12-31|1`, which sorts after `2030-12-31|0`, the key
  // of an entry dated on the last day of the year.
  const chronologyKey =
    scheduledDate === null
      ? `${formatCivilDate({ year: taxYear, month: 12, day: 31 })}|1`
      : `${scheduledDate}|0`;
  return { ...ids, scheduledDate, scheduledSequence, grossAmount, chronologyKey };
}

/**
 * Each `||` moves on to the next key when the previous one ties. Sequences are positive safe
 * integers by now, so their difference is exact. The ids come last, so that the result does not
 * depend on the order of the input.
 */
function compareEntries(a: ScheduledEntry, b: ScheduledEntry): number {
  return (
    compareCodeUnits(a.chronologyKey, b.chronologyKey) ||
    a.scheduledSequence - b.scheduledSequence ||
    compareCodeUnits(a.actionId, b.actionId) ||
    compareCodeUnits(a.allocationId, b.allocationId)
  );
}

/**
 * An action may have several allocations, but they must share one schedule position, which no
 * other action may occupy. The guards are created anew for each line, so lines are not compared
 * with each other.
 */
function checkSchedule(entries: readonly ScheduledEntry[]): void {
  const refuseRepeated = repetitionGuard('Annual IRA allocation identities must be unique');
  const checkPlace = scheduleGuard({
    actionInTwoPlaces:
      'Every allocation from one annual IRA action must share its schedule position',
    placeOfTwoActions: 'Different annual IRA actions cannot occupy the same schedule position',
  });
  for (const entry of entries) {
    refuseRepeated(entry.actionId, entry.allocationId);
    checkPlace(entry);
  }
}

/** The untaxed part of the whole line, to the nearest cent, halves up. */
function nontaxableTotal(gross: UsdCents, ratio: AnnualIraBasisRatio): number {
  // Must precede the check of the ratio: a line without money is valid even if the denominator is
  // zero.
  if (gross === 0) return 0;
  if (ratio.representation === 'notApplicableZeroDenominator') {
    throw new RangeError('A zero-denominator annual IRA ratio cannot allocate positive gross');
  }
  const { numeratorMinorUnits, denominatorMinorUnits } = ratio;
  // With a gross of 50 and a ratio of 1/4, the exact 12.5 cents become 13. The ratio is at most 1,
  // so the result does not exceed the gross and fits a number.
  return Number(
    exactCentProRataNearestHalfUp(
      BigInt(gross),
      BigInt(numeratorMinorUnits),
      BigInt(denominatorMinorUnits),
    ),
  );
}

/**
 * Three entries of 100 cents at a ratio of 1/3 have an untaxed total of 100. Each is rounded down
 * to 33 with a remainder of 1, which leaves one cent. The first entry gets it, so the shares are
 * 34, 33 and 33.
 */
function allocateEntries(
  entries: readonly ScheduledEntry[],
  { numeratorMinorUnits, denominatorMinorUnits }: AnnualIraBasisRatio,
  nontaxable: number,
): readonly AnnualIraBasisAllocation[] {
  const numerator = BigInt(numeratorMinorUnits);
  const denominator = BigInt(denominatorMinorUnits);
  // Dropping zero amounts also protects the division below: with a zero denominator, nothing is
  // left to divide, whereas dividing by `0n` would throw.
  const shares = entries
    .filter(({ grossAmount }) => grossAmount > 0)
    .map((entry) => {
      const product = BigInt(entry.grossAmount) * numerator;
      return {
        entry,
        floor: Number(product / denominator),
        remainder: Number(product % denominator),
      };
    });
  const eligible = shares.filter(({ remainder }) => remainder > 0).length;
  let residualCents = shares.reduce((rest, { floor }) => rest - floor, nontaxable);
  // Each entry loses less than one cent, so the rounded total exceeds the sum of the floors by at
  // most one cent for each entry with a remainder. A breach means faulty arithmetic, not bad
  // input.
  if (residualCents < 0 || residualCents > eligible) {
    throw new Error('Annual IRA residual-cent allocation is mathematically inconsistent');
  }
  // The callback counts `residualCents` down as it goes, so the order of `shares` decides who gets
  // a cent. The count ends at zero.
  const allocations = shares.map(({ entry, floor, remainder }) => {
    const residualCentAwarded = remainder > 0 && residualCents > 0 ? 1 : 0;
    residualCents -= residualCentAwarded;
    return allocation(entry, floor, remainder, residualCentAwarded);
  });
  return Object.freeze(allocations);
}

function allocation(
  entry: ScheduledEntry,
  floor: number,
  remainder: number,
  residualCentAwarded: 0 | 1,
): AnnualIraBasisAllocation {
  const grossAmount = asPositiveUsdCents(entry.grossAmount);
  // The extra cent cannot exceed the gross: a remainder means that the exact share lies below the
  // gross, so the floor is at least one cent under it. The taxable amount is what is left, so the
  // two always add up to the gross.
  const allocatedBasisAmount = asUsdCents(floor + residualCentAwarded);
  return Object.freeze({
    actionId: entry.actionId,
    allocationId: entry.allocationId,
    sourceAccountId: entry.sourceAccountId,
    scheduledDate: entry.scheduledDate,
    scheduledSequence: entry.scheduledSequence,
    grossAmount,
    baseFloorBasisMinorUnits: asUsdCents(floor),
    allocatedBasisAmount,
    taxableAmount: asUsdCents(grossAmount - allocatedBasisAmount),
    fractionalBasisRemainderNumerator: asUsdCents(remainder),
    residualCentEligible: remainder > 0,
    residualCentAwarded,
  });
}
