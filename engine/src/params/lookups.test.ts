import './testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import {
  acaParametersForCoverageYear,
  annuityExpectedReturnMultiple,
  fplRegionForState,
  hecmPrincipalLimitFactorPct,
  hsaLimitsForYear,
  rmdStartAgeForBirthYear,
  singleLifeExpectancyYears,
  standardDeduction,
  uniformLifetimeDivisor,
} from './lookups.ts';
import { year2026 } from './year2026.ts';

test.each([
  [2020, 2026, true],
  [2026, 2026, false],
  [2027, 2027, false],
  [2030, 2027, true],
])('marketplace and HSA figures of %d are those of %d', (year, loaded, isStandIn) => {
  const aca = acaParametersForCoverageYear(year);
  expect([aca.params.coverageYear, aca.isStandIn]).toEqual([loaded, isStandIn]);
  const hsa = hsaLimitsForYear(year);
  expect([hsa.params.year, hsa.isStandIn]).toEqual([loaded, isStandIn]);
});

// The state code is upper-cased before the lookup, and codes without an entry fall back to
// `contiguous`.
test('Alaska and Hawaii have poverty guidelines of their own', () => {
  expect(['AK', 'HI', 'hi', 'DC', 'WA'].map(fplRegionForState)).toEqual([
    'alaska',
    'hawaii',
    'hawaii',
    'contiguous',
    'contiguous',
  ]);
});

test.each([
  [1940, 72],
  [1950, 72],
  [1951, 73],
  [1959, 73],
  [1960, 75],
])('who was born in %d must take distributions from age %d', (birthYear, age) => {
  expect(rmdStartAgeForBirthYear(birthYear)).toBe(age);
});

// Ages are capped but not rounded, so 72.5 finds no entry, while 125 reads the one for 120.
test.each([
  [71, undefined],
  [72, 27.4],
  [72.5, undefined],
  [120, 2],
  [125, 2],
])('the Uniform Lifetime divisor at %d is %d', (age, divisor) => {
  expect(uniformLifetimeDivisor(year2026, age)).toBe(divisor);
});

// Here the age is floored and held within 0 to 120: 72.9 reads 72, -3 reads 0 and 130 reads 120.
test.each([
  [-3, 84.6],
  [72.9, 17.2],
  [130, 1],
])('the single life expectancy at %d is %d', (age, years) => {
  expect(singleLifeExpectancyYears(year2026, age)).toBe(years);
});

// One table lacks the age and the other holds 0, which would be useless as a divisor. The message
// names the floored age, 80 for 80.5.
test('a life table without a usable entry is refused', () => {
  for (const singleLifeTable of [{}, { 80: 0 }]) {
    const pack = { ...year2026, rmd: { ...year2026.rmd, singleLifeTable } };
    expect(() => singleLifeExpectancyYears(pack, 80.5)).toThrow(
      new RangeError('Single Life Table has no usable life expectancy for age 80'),
    );
  }
});

// Fractional ages are interpolated, hence the comparison to 12 decimals instead of an exact one.
test.each([
  [40, 33.1],
  [65, 20],
  [65.5, 19.6],
  [100, 3.7],
])('an annuity begun at %d has the multiple %d', (age, multiple) => {
  expect(annuityExpectedReturnMultiple(year2026, age)).toBeCloseTo(multiple, 12);
});

// Age 60 gets the same factor as 62; nothing is extrapolated below it.
test.each([
  [60, 35.1],
  [62, 35.1],
  [67.5, 39.05],
  [95, 61.4],
])('a reverse mortgage opened at %d lends %d percent', (age, factor) => {
  expect(hecmPrincipalLimitFactorPct(year2026, age)).toBeCloseTo(factor, 12);
});

// Unlike the single life table, an empty factor table does not throw.
test('an empty table gives 0', () => {
  const pack = { ...year2026, hecm: { ...year2026.hecm, principalLimitFactorPctByAge: {} } };
  expect(hecmPrincipalLimitFactorPct(pack, 70)).toBe(0);
});

// The addition is per person and depends on the status: 16,100 + 2,050 for one single person,
// 32,200 + 2 × 1,650 for a couple.
test('the standard deduction grows with each person aged 65 or over', () => {
  expect(standardDeduction(year2026, 'single', 0)).toBe(16_100);
  expect(standardDeduction(year2026, 'single', 1)).toBe(18_150);
  expect(standardDeduction(year2026, 'marriedFilingJointly', 2)).toBe(35_500);
});
