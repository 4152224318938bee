/*
 * Pins how dollars become cents and back: which way fractions round, which inputs throw, and where
 * doubles become too coarse to hold each cent. The last two tables cover the integer arithmetic
 * below that, a share by ratio and a split that loses no cent.
 */
import { describe, expect, test } from 'vitest';
import {
  decimalParts,
  exactCentLargestRemainderSlices,
  exactCentProRataNearestHalfUp,
  ledgerCentsToPlanDollars,
  ledgerCentTotalToPlanDollars,
  planDollarsToFlooredLedgerCents,
  planDollarsToLedgerCents,
  planDollarsToRoundedCentsBigInt,
  signedLedgerCentTotalToPlanDollars,
} from './exactCents.ts';
import { asUsdCents, type UsdCents } from './fieldKinds.ts';

// 1.005 is spelled as 100.5 cents, so the nearest is 101; 1.01 is more than the balance, so only
// 100 can be spent. The last row lies above the limit of the quick path, yet still within the safe
// integers.
test.each([
  [0, 0, 0],
  [5e-324, 0, 0],
  [0.005, 1, 0],
  [0.125, 13, 12],
  [0.30000000000000004, 30, 30],
  [1.005, 101, 100],
  [2.675, 268, 267],
  [123.456, 12346, 12345],
  [100, 10000, 10000],
  [90071992547409.9, 9007199254740990, 9007199254740990],
])('%d dollars are %d cents, of which %d can be spent', (dollars, nearest, floored) => {
  expect(planDollarsToRoundedCentsBigInt(dollars)).toBe(BigInt(nearest));
  expect(planDollarsToLedgerCents(dollars)).toBe(nearest);
  expect(planDollarsToFlooredLedgerCents(dollars)).toBe(floored);
});

// Negative zero needs its own refusal, since `-0 < 0` is false.
test.each([-0, -1, Number.POSITIVE_INFINITY, Number.NaN])(
  '%d is no amount of dollars',
  (dollars) => {
    const refusal = 'must be finite, nonnegative, and not negative zero';
    expect(() => planDollarsToRoundedCentsBigInt(dollars)).toThrow(refusal);
    expect(() => planDollarsToLedgerCents(dollars)).toThrow(refusal);
    expect(() => planDollarsToFlooredLedgerCents(dollars)).toThrow(refusal);
  },
);

// The bigint result has no upper limit, while a ledger amount must fit a safe integer.
test('an amount above the ledger range is refused, a total is not', () => {
  expect(planDollarsToRoundedCentsBigInt(1e21)).toBe(10n ** 23n);
  expect(() => planDollarsToLedgerCents(1e21)).toThrow(RangeError);
  expect(() => planDollarsToFlooredLedgerCents(1e21)).toThrow(
    'Plan dollar balance exceeds the exact-cent safe-integer range',
  );
});

test.each([
  [1234.5, { coefficient: 12345n, decimalPlaces: 1, exponent: 0 }],
  [1.5e-7, { coefficient: 15n, decimalPlaces: 1, exponent: -7 }],
  [1e21, { coefficient: 1n, decimalPlaces: 0, exponent: 21 }],
])('%d is written in decimal parts', (value, parts) => {
  expect(decimalParts(value)).toEqual(parts);
  // The minus sign doesn't fit the expected spelling.
  expect(() => decimalParts(-value)).toThrow(RangeError);
});

describe('cents become dollars only where they can be read back', () => {
  const NOT_EXACT = 'cannot be represented exactly by a Plan dollar number';

  test('single amounts', () => {
    expect(ledgerCentsToPlanDollars(asUsdCents(123_456))).toBe(1234.56);
    // From 2 ** 46 dollars on, neighbouring doubles are 1/64 dollar apart, more than a cent, so
    // some cents have no number of their own.
    expect(() => ledgerCentsToPlanDollars(asUsdCents(2 ** 53 - 1))).toThrow(NOT_EXACT);
    // The cast gets negative zero past the types, so that the check at run time is reached.
    expect(() => ledgerCentsToPlanDollars(-0 as UsdCents)).toThrow(
      'Amount must not be negative zero',
    );
  });

  test('totals', () => {
    expect(ledgerCentTotalToPlanDollars(7_036_874_417_766_400n)).toBe(2 ** 46);
    expect(() => ledgerCentTotalToPlanDollars(7_036_874_417_766_401n)).toThrow(NOT_EXACT);
    // Far beyond the safe integers, but the dollars still read back as the same cents, and that is
    // what counts.
    expect(ledgerCentTotalToPlanDollars(10n ** 20n)).toBe(1e18);
    // Becomes infinite as a number, which must be caught before its digits are read.
    expect(() => ledgerCentTotalToPlanDollars(10n ** 400n)).toThrow(NOT_EXACT);
    expect(() => ledgerCentTotalToPlanDollars(-1n)).toThrow(
      'Aggregate ledger cents must be nonnegative',
    );
  });

  test('signed totals', () => {
    expect(signedLedgerCentTotalToPlanDollars(-150n)).toBe(-1.5);
    expect(signedLedgerCentTotalToPlanDollars(0n)).toBe(0);
    expect(() => signedLedgerCentTotalToPlanDollars(-7_036_874_417_766_401n)).toThrow(NOT_EXACT);
  });
});

// Half a cent goes up, a third down. In the last row the product exceeds the safe integers, which
// bigints hold exactly.
test.each([
  [1n, 1n, 2n, 1n],
  [1n, 1n, 3n, 0n],
  [2n, 1n, 3n, 1n],
  [0n, 5n, 7n, 0n],
  [2n ** 53n - 1n, 2n ** 53n - 1n, 2n ** 53n - 1n, 2n ** 53n - 1n],
])('%d × %d ÷ %d is %d cents', (amount, numerator, denominator, expected) => {
  expect(exactCentProRataNearestHalfUp(amount, numerator, denominator)).toBe(expected);
});

// For 10 by 3, 1 and 3, rounding down gives 4, 1 and 4. The cent left over goes to the middle
// slice, which lost 3/7 against 2/7 for the others.
test.each([
  [100n, [1n, 1n, 1n], [34n, 33n, 33n]],
  [2n, [1n, 1n, 1n], [1n, 1n, 0n]],
  [1n, [1n, 1n], [1n, 0n]],
  [5n, [1n, 1n, 1n, 1n], [2n, 1n, 1n, 1n]],
  [10n, [0n, 5n], [0n, 10n]],
  [10n, [3n, 1n, 3n], [4n, 2n, 4n]],
  [0n, [1n, 2n], [0n, 0n]],
  [7n, [0n, 0n], [0n, 0n]],
  [7n, [], []],
])('%d cents split by %s', (amount, weights, slices) => {
  expect(exactCentLargestRemainderSlices(amount, weights)).toEqual(slices);
});
