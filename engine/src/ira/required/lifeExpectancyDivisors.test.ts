/*
 * Checks the life expectancy divisors against Single Life Table values, and the payment that a
 * divisor gives.
 */
import { expect, test } from 'vitest';
import { packForYear } from '../../params/packForYear.ts';
import {
  amountFromDivisor,
  beneficiaryFixedDivisor,
  beneficiaryRemainingLifeExpectancy,
  ownerFixedDivisor,
  spouseRedeterminedDivisor,
} from './lifeExpectancyDivisors.ts';

const { pack } = packForYear(2026);

// A balance of zero or less is settled before the divisor is looked at, so -10 over -1 pays 0 and
// not -10.
test.each([
  [100_000, 25, 4_000],
  [100_000, 0, 100_000],
  [100_000, -3.5, 100_000],
  [0, 25, 0],
  [0, -1, 0],
  [-10, -1, 0],
])('a balance of %d over %d years pays %d', (balance, divisor, amount) => {
  expect(amountFromDivisor(balance, divisor)).toBe(amount);
});

// The Single Life Table gives 11.2 years at 80, 33.4 at 53, 32.5 at 54 and 31.6 at 55.
test('an expectancy is fixed in the year of its table and runs down from there', () => {
  expect(ownerFixedDivisor(pack, 1942, 2022, 2022)).toBe(11.2);
  expect(ownerFixedDivisor(pack, 1942, 2022, 2025)).toBeCloseTo(8.2, 9);
  // 11.2 - 13 is left negative, for which amountFromDivisor pays the whole balance.
  expect(ownerFixedDivisor(pack, 1942, 2022, 2035)).toBeCloseTo(-1.8, 9);

  expect(beneficiaryFixedDivisor(pack, 1970, 2022, 2023)).toBe(33.4);
  expect(beneficiaryFixedDivisor(pack, 1970, 2022, 2025)).toBeCloseTo(31.4, 9);
  // Age 55 in 2025 is two years past the first year, so the lookup is at 53: 33.4 - 2.
  expect(
    beneficiaryRemainingLifeExpectancy(pack, {
      year: 2025,
      ownerDeathYear: 2022,
      beneficiaryAge: 55,
    }),
  ).toBeCloseTo(31.4, 9);
});

test("a spouse's is taken afresh every year", () => {
  expect(spouseRedeterminedDivisor(pack, 1970, 2023)).toBe(33.4);
  expect(spouseRedeterminedDivisor(pack, 1970, 2025)).toBe(31.6);
});
