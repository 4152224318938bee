import { requireCents } from '../../ira/basis/basisEvidenceFields.ts';
import { decimalParts, exactCentProRataNearestHalfUp } from '../../model/exactCents.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';

/** An amount in cents that need not be whole, as a fraction in lowest terms. */
export interface ExactCentAmount {
  readonly representation: 'exactRationalMinorUnits';
  readonly numeratorMinorUnits: number;
  readonly denominator: number;
  readonly intermediateArithmetic: 'bigintRational';
}

/**
 * The precision of a liability. Rounding errors of the tax calculation are far smaller than this
 * part of a cent.
 */
const PARTS_PER_CENT = 10_000n;
const PARTS_PER_DOLLAR_DIGITS = 6;

/** A year's tax and penalties together, to the nearest ten-thousandth of a cent, halves up. */
export function exactAnnualLiabilityFromPlanDollars(
  taxPlanDollars: number,
  penaltiesPlanDollars: number,
): ExactCentAmount {
  const amounts = [taxPlanDollars, penaltiesPlanDollars].map(decimalParts);
  const digitsOf = ({ decimalPlaces, exponent }: (typeof amounts)[number]) =>
    decimalPlaces - exponent - PARTS_PER_DOLLAR_DIGITS;
  const digits = Math.max(0, ...amounts.map(digitsOf));
  const sum = amounts.reduce(
    (total, amount) => total + amount.coefficient * 10n ** BigInt(digits - digitsOf(amount)),
    0n,
  );
  return inCents(exactCentProRataNearestHalfUp(sum, 1n, 10n ** BigInt(digits)));
}

/** How much `candidate` is above `baseline`, or 0 if it is not. */
export function liabilityIncrease(
  baseline: ExactCentAmount,
  candidate: ExactCentAmount,
): ExactCentAmount {
  const increase = partsOf(candidate) - partsOf(baseline);
  return inCents(increase > 0n ? increase : 0n);
}

/** Rounds to the nearest cent, halves up. */
export function nearestCent(amount: ExactCentAmount): UsdCents {
  const cents = exactCentProRataNearestHalfUp(partsOf(amount), 1n, PARTS_PER_CENT);
  return requireCents(cents, 'A liability');
}

const partsOf = ({ numeratorMinorUnits, denominator }: ExactCentAmount): bigint =>
  (BigInt(numeratorMinorUnits) * PARTS_PER_CENT) / BigInt(denominator);

function inCents(parts: bigint): ExactCentAmount {
  const divisor = greatestCommonDivisor(parts, PARTS_PER_CENT);
  return {
    representation: 'exactRationalMinorUnits',
    numeratorMinorUnits: requireCents(parts / divisor, 'A liability'),
    denominator: Number(PARTS_PER_CENT / divisor),
    intermediateArithmetic: 'bigintRational',
  };
}

function greatestCommonDivisor(a: bigint, b: bigint): bigint {
  return b === 0n ? a : greatestCommonDivisor(b, a % b);
}
