import { asUsdCents, type UsdCents } from './fieldKinds.ts';

// The projection keeps money as plan dollars, which may have any fraction of a cent after growth.
// The ledger of retirement actions keeps whole cents. Cents are converted to dollars exactly, or
// the conversion throws.

/** Half a cent. A shortfall or surplus of no more than this counts as zero. */
export const ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS = 0.005;

/** Whether an amount is negative, or so small that the ledger would round it to zero. */
export function planDollarsMoveNoLedgerCent(dollars: number): boolean {
  return dollars < ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS;
}

/** Rounds to the nearest cent, halves up. */
export function planDollarsToLedgerCents(dollars: number): UsdCents {
  return wholeCents(dollars) ?? toLedgerCents(planDollarsToRoundedCentsBigInt(dollars));
}

/** Rounds down to whole cents, so that a balance can pay the result in full. */
export function planDollarsToFlooredLedgerCents(dollars: number): UsdCents {
  const whole = wholeCents(dollars);
  if (whole !== null) return whole;
  const rounded = planDollarsToRoundedCentsBigInt(dollars);
  return toLedgerCents(Number(rounded) / 100 > dollars ? rounded - 1n : rounded);
}

/**
 * Returns the cents of an amount without a fraction of a cent. Null for other amounts, for 0 and
 * above `LARGEST_PLAIN_CENTS`: their decimal digits must be read, which takes longer.
 */
function wholeCents(dollars: number): UsdCents | null {
  const cents = Math.round(dollars * 100);
  const isWhole = cents > 0 && cents <= LARGEST_PLAIN_CENTS && cents / 100 === dollars;
  return isWhole ? (cents as UsdCents) : null;
}

/** Above this limit, two different amounts of cents can become the same number of dollars. */
const LARGEST_PLAIN_CENTS = 7_036_874_417_766_400;

export function ledgerCentsToPlanDollars(cents: UsdCents): number {
  const dollars = asUsdCents(cents) / 100;
  if (planDollarsToLedgerCents(dollars) !== cents) {
    throw new RangeError('Ledger cents cannot be represented exactly by a Plan dollar number');
  }
  return dollars;
}

/** Converts a total of cents to dollars. The total may be larger than any single ledger amount. */
export function ledgerCentTotalToPlanDollars(cents: bigint): number {
  if (cents < 0n) throw new RangeError('Aggregate ledger cents must be nonnegative');
  const dollars = Number(cents) / 100;
  if (!Number.isFinite(dollars) || planDollarsToRoundedCentsBigInt(dollars) !== cents) {
    throw new RangeError(
      'Aggregate ledger cents cannot be represented exactly by a Plan dollar number',
    );
  }
  return dollars;
}

export function signedLedgerCentTotalToPlanDollars(cents: bigint): number {
  return cents < 0n ? -ledgerCentTotalToPlanDollars(-cents) : ledgerCentTotalToPlanDollars(cents);
}

/** Rounds the amount as it is written, not as it is stored: 1.005 dollars are 100.5 cents. */
export function planDollarsToRoundedCentsBigInt(dollars: number): bigint {
  if (!Number.isFinite(dollars) || dollars < 0 || Object.is(dollars, -0)) {
    throw new RangeError('Plan dollar balance must be finite, nonnegative, and not negative zero');
  }
  const { coefficient, decimalPlaces, exponent } = decimalParts(dollars);
  const centScale = exponent + 2 - decimalPlaces;
  if (centScale >= 0) return coefficient * 10n ** BigInt(centScale);
  return exactCentProRataNearestHalfUp(coefficient, 1n, 10n ** BigInt(-centScale));
}

/** The shortest decimal spelling of a number: `coefficient` × 10^(`exponent` − `decimalPlaces`). */
export function decimalParts(value: number) {
  const spelling = /^([0-9]+)(?:\.([0-9]+))?(?:e([+-]?[0-9]+))?$/i.exec(String(value));
  if (spelling === null) {
    throw new RangeError('Plan dollar balance must have a nonnegative finite decimal spelling');
  }
  const [, whole = '', fraction = '', exponent = '0'] = spelling;
  return {
    coefficient: BigInt(whole + fraction),
    decimalPlaces: fraction.length,
    exponent: Number(exponent),
  };
}

function toLedgerCents(cents: bigint): UsdCents {
  if (cents > Number.MAX_SAFE_INTEGER) {
    throw new RangeError('Plan dollar balance exceeds the exact-cent safe-integer range');
  }
  return asUsdCents(Number(cents));
}

/** `amount` × `numerator` ÷ `denominator` to the nearest cent, halves up. */
export function exactCentProRataNearestHalfUp(
  amountMinorUnits: bigint,
  ratioNumeratorMinorUnits: bigint,
  ratioDenominatorMinorUnits: bigint,
): bigint {
  const product = amountMinorUnits * ratioNumeratorMinorUnits;
  const remainder = product % ratioDenominatorMinorUnits;
  const quotient = product / ratioDenominatorMinorUnits;
  return 2n * remainder >= ratioDenominatorMinorUnits ? quotient + 1n : quotient;
}

/**
 * Splits an amount by weights without losing a cent: each slice is rounded down, and the cents left
 * over go one each to the slices that lost most by it, the earlier first among equals. If all
 * weights are 0, so are all slices.
 */
export function exactCentLargestRemainderSlices(
  amountMinorUnits: bigint,
  weightMinorUnits: readonly bigint[],
): bigint[] {
  const total = weightMinorUnits.reduce((sum, weight) => sum + weight, 0n);
  if (total <= 0n || amountMinorUnits <= 0n) return weightMinorUnits.map(() => 0n);
  const slices = weightMinorUnits.map((weight) => ({
    cents: (amountMinorUnits * weight) / total,
    lost: (amountMinorUnits * weight) % total,
  }));
  const leftOver = slices.reduce((left, { cents }) => left - cents, amountMinorUnits);
  const byLoss = slices.toSorted((a, b) => Number(b.lost - a.lost));
  for (const slice of byLoss.slice(0, Number(leftOver))) slice.cents += 1n;
  return slices.map(({ cents }) => cents);
}
