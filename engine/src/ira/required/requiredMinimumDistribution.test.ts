/*
 * Checks the required distribution as balance over divisor, with rows on both sides of the
 * starting age, of the ten-year spouse gap and of the tables' limits. As the balances are scaled
 * to the expected divisor, a result of 1,000 shows that the right divisor was picked, and 0 that
 * nothing is due.
 */
import { expect, test } from 'vitest';
import { packForYear } from '../../params/packForYear.ts';
import { requiredMinimumDistribution } from './requiredMinimumDistribution.ts';

const { pack } = packForYear(2026);

// The balance is a thousand times the divisor that the IRS publishes for the case.
test.each([
  ['born in 1950, at 72', 1950, 72, undefined, 27_400, 1_000],
  ['born in 1951, at 72', 1951, 72, undefined, 27_400, 0],
  ['born in 1951, at 73', 1951, 73, undefined, 26_500, 1_000],
  ['born in 1959, at 73', 1959, 73, undefined, 26_500, 1_000],
  ['born in 1960, at 74', 1960, 74, undefined, 25_500, 0],
  ['born in 1960, at 75', 1960, 75, undefined, 24_600, 1_000],
  ['older than the table', 1905, 121, undefined, 2_000, 1_000],
  ['without a balance', 1951, 75, undefined, 0, 0],
  ['with a spouse exactly ten years younger', 1951, 75, 65, 24_600, 1_000],
  ['with a spouse eleven years younger', 1951, 75, 64, 25_300, 1_000],
  ['with a spouse too young for the joint table', 1951, 75, 19, 24_600, 1_000],
  ['with an older spouse', 1951, 75, 90, 24_600, 1_000],
])('an owner %s', (_, birthYear, age, spouseAge, balance, required) => {
  // No spouse means the uniform divisor. At 75 and 64 the joint divisor 25.3 replaces 24.6; at 75
  // and 19 the joint lookup finds nothing and 24.6 stays.
  const spouse = spouseAge === undefined ? undefined : { ageAttained: spouseAge };
  expect(requiredMinimumDistribution(pack, birthYear, age, balance, { spouse })).toBeCloseTo(
    required,
    9,
  );
});
