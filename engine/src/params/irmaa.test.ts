/*
 * Checks which surcharge tier an income reaches and where the tiers begin in later premium years.
 * The top tier follows rules of its own: frozen through 2027, then grown and rounded to thousands.
 * Two helpers at the end build the premium year, with and without `inflationFactorBetween`.
 */
import { expect, test } from 'vitest';
import { flatInflationPath } from './indexing.ts';
import { irmaaTierForMagi, irmaaTierThreshold, roundToNearestThousand } from './irmaa.ts';
import { year2026 } from './year2026.ts';

/**
 * An index from 0 for `irmaaTierThreshold`; `irmaaTierForMagi` counts from 1 and calls the same
 * tier 5.
 */
const TOP = 4;

// An income equal to a threshold stays below the tier, as 109,000 does, except at the top, where
// 500,000 is already in tier 5.
test.each([
  [0, 0],
  [109_000, 0],
  [109_000.01, 1],
  [205_000, 3],
  [499_999, 4],
  [500_000, 5],
])('a single income of %d is in tier %d', (magi, tier) => {
  expect(irmaaTierForMagi(year2026, magi, 'single')).toBe(tier);
});

// The top tier lags a year behind: for 2029 it grows from 2026 to 2028, and 530,450 rounds to
// 530,000, while the first tier grows by three years.
test.each([
  [2026, 500_000, 109_000],
  [2027, 500_000, 109_000 * 1.03],
  [2028, 515_000, 109_000 * 1.03 ** 2],
  [2029, 530_000, 109_000 * 1.03 ** 3],
])('in %d the top tier begins at %d, while the first follows prices', (year, top, first) => {
  // A 2026 pack starts at the resumed base year itself, so both forms must agree.
  for (const at of [premiumYear(year, 0.03), withoutFactorBetween(year, 0.03)]) {
    expect(irmaaTierThreshold(year2026, TOP, 'single', at)).toBe(top);
    expect(irmaaTierThreshold(year2026, 0, 'single', at)).toBe(first);
  }
});

// 500,000 grown by 2.5 % is 512,499.99999999994 in binary, below the half that would go up.
test('at 2.5 % inflation the top tier of 2028 begins at 512,000', () => {
  const at = premiumYear(2028, 0.025);
  expect(irmaaTierThreshold(year2026, TOP, 'single', at)).toBe(512_000);
  expect(irmaaTierForMagi(year2026, 512_000, 'single', at)).toBe(5);
  expect(irmaaTierForMagi(year2026, 511_999, 'single', at)).toBe(4);
});

// Growth runs from 2028 to 2030, giving 530,450 before rounding. Counting from 2026 to 2029 would
// give 546,000.
test('a pack after the freeze grows its own top tier', () => {
  const at = premiumYear(2030, 0.03, 2028);
  const pack = { ...year2026, year: 2028 };
  expect(irmaaTierThreshold(pack, TOP, 'single', at)).toBe(530_000);
});

test('a pack of the frozen years that cannot measure from 2026 is refused', () => {
  const pack = { ...year2026, year: 2027 };
  expect(irmaaTierThreshold(pack, TOP, 'single', premiumYear(2028, 0.03, 2027))).toBe(515_000);
  // From 2027 to the price year 2027 the factor would be 1 and lose a year of growth. Even an
  // income of 0 throws, since every tier's threshold is calculated.
  expect(() => irmaaTierForMagi(pack, 0, 'single', withoutFactorBetween(2028, 0.03))).toThrow(
    new RangeError(
      'IRMAA top-tier indexing resumes from August 2026 under 42 USC 1395r(i)(5)(C)(ii), a base a 2027 pack cannot measure from through inflationFactorToYear; pass IrmaaThresholdYear.inflationFactorBetween',
    ),
  );
});

test.each([
  [1_499.99, 1_000],
  [1_500, 2_000],
  [512_500, 513_000],
])('%d rounds to %d', (amount, rounded) => {
  expect(roundToNearestThousand(amount)).toBe(rounded);
});

function premiumYear(year: number, inflation: number, packYear = 2026) {
  const inflationFactorBetween = flatInflationPath(inflation);
  return { ...withoutFactorBetween(year, inflation, packYear), inflationFactorBetween };
}

/**
 * `packYear` must match the year of the pack under test, because the factor is measured from it.
 */
function withoutFactorBetween(year: number, inflation: number, packYear = 2026) {
  const path = flatInflationPath(inflation);
  return { premiumYear: year, inflationFactorToYear: (to: number) => path(packYear, to) };
}
