/*
 * Checks the arithmetic that turns a date of birth and a claim age into a share of the full
 * benefit. The cases cover the tables by year of birth, the reductions and credits built on them,
 * and the counting of ages in months that both need.
 */
import { expect, test } from 'vitest';
import {
  attainedAgeMonthsInMonth,
  claimFactor,
  claimStartMonthIndex,
  creditedAgeMonths,
  delayedCreditMonthlyPct,
  delayedRetirementFactor,
  effectiveBirthYear,
  fraForBirthYear,
  payableClaimAgeMonths,
  spousalBenefitFactor,
  spouseReductionFactorAtAgeMonths,
  survivorFraForBirthYear,
} from './claimingArithmetic.ts';

// Social Security Administration, retirement age by year of birth.
test.each([
  [1937, 65, 0],
  [1938, 65, 2],
  [1942, 65, 10],
  [1943, 66, 0],
  [1954, 66, 0],
  [1957, 66, 6],
  [1959, 66, 10],
  [1960, 67, 0],
])('full retirement for the year of birth %d is at %d and %d months', (year, years, months) => {
  expect(fraForBirthYear(year)).toEqual({ years, extraMonths: months });
  // Survivors use the same table two years later: born in 1962, they get the 67 years of a worker
  // born in 1960.
  expect(survivorFraForBirthYear(year + 2)).toEqual({ years, extraMonths: months });
});

// Date of birth, claim age, retirement factor, spousal factor.
test.each([
  [1964, 6, 15, 62, 0, 0.7, 0.65],
  [1964, 6, 15, 64, 0, 0.8, 0.75],
  [1964, 6, 15, 66, 11, 1 - 5 / 900, 1 - 25 / 3_600],
  [1964, 6, 15, 67, 0, 1, 1],
  [1964, 6, 15, 70, 0, 1.24, 1],
  // Born on January 1: by the rules of the year before, with full retirement at 66 and 10 months.
  [1960, 1, 1, 70, 0, 1 + (38 * 2) / 300, 1],
  [1960, 1, 2, 70, 0, 1.24, 1],
  [1924, 5, 5, 70, 0, 1.15, 1],
])(
  'born %d-%d-%d, a claim at %d and %d months',
  (year, month, day, years, months, own, spousal) => {
    const claimAge = { years, months };
    // Born in 1964, a claim at 62 is 60 months early. The first 36 months cost 20 % and the other
    // 24 cost 24 × 5 / 12 = 10 %, which leaves 0.7. For a spouse the first part is 25 %, which
    // leaves 0.65. At 70, 36 months of 2/3 % add 24 %, but to the worker's own benefit only.
    expect(claimFactor(year, month, day, claimAge)).toBeCloseTo(own, 12);
    expect(spousalBenefitFactor(year, month, day, claimAge)).toBeCloseTo(spousal, 12);
    expect(spouseReductionFactorAtAgeMonths({ year, month, day }, years * 12 + months)).toBeCloseTo(
      spousal,
      12,
    );
  },
);

test.each([
  [61, 11],
  [70, 1],
])('no benefit is priced at %d and %d months', (years, months) => {
  // The two ages are 743 and 841 months, each one month outside the accepted range of 744 to 840.
  const message = 'claim age must be between 62y0m and 70y0m';
  expect(() => claimFactor(1960, 5, 5, { years, months })).toThrow(new RangeError(message));
  expect(() => spousalBenefitFactor(1960, 5, 5, { years, months })).toThrow(message);
});

test('months past 70, which a plan may name, are paid as a claim at 70', () => {
  // This function caps where the pricing functions throw: 851 months become 840.
  expect(payableClaimAgeMonths({ years: 70, months: 11 })).toBe(840);
  expect(payableClaimAgeMonths({ years: 69, months: 11 })).toBe(839);
});

test('whoever is born on the 1st attains an age a month early', () => {
  expect(effectiveBirthYear(1960, 1, 1)).toBe(1959);
  expect(effectiveBirthYear(1960, 2, 1)).toBe(1960);
  const first = { year: 1960, month: 3, day: 1 };
  // Born on March 1, the person attains 67 in February 2027, whose index is 2027 × 12 + 1. Born on
  // the 15th, it is March.
  expect(claimStartMonthIndex(first, 67 * 12)).toBe(2027 * 12 + 1);
  expect(claimStartMonthIndex({ ...first, day: 15 }, 67 * 12)).toBe(2027 * 12 + 2);
  expect(attainedAgeMonthsInMonth(first, 2022, 2)).toBe(744);
});

test('delayed credits grew by year of birth and end at 70', () => {
  expect([1916, 1924, 1926, 1942, 1943].map(delayedCreditMonthlyPct)).toEqual([
    1 / 12,
    1 / 4,
    7 / 24,
    5 / 8,
    2 / 3,
  ]);
  // Of the 40 months waited only 36 count. A negative maximum counts as zero.
  expect(delayedRetirementFactor(40, 36)).toBeCloseTo(1.24, 12);
  expect(delayedRetirementFactor(40, -2)).toBe(1);
});

test('withheld months count from full retirement age, and never beyond it', () => {
  const fraMonthIndex = 2031 * 12;
  // One month before full retirement age the withheld months do not count yet.
  expect(creditedAgeMonths(744, 12, fraMonthIndex - 1, fraMonthIndex, 804)).toBe(744);
  expect(creditedAgeMonths(744, 12, fraMonthIndex, fraMonthIndex, 804)).toBe(756);
  // 744 + 80 would be 824, so the cap of 804 applies. An age already above the cap, as in the next
  // case, is returned unchanged, not lowered to it.
  expect(creditedAgeMonths(744, 80, fraMonthIndex, fraMonthIndex, 804)).toBe(804);
  expect(creditedAgeMonths(810, 5, fraMonthIndex, fraMonthIndex, 804)).toBe(810);
});
