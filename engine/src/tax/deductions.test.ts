/*
 * Checks by hand-worked figures how the deductions of a return are capped, phased out and floored.
 * Tables of years and incomes go straight to the single rules, and `federalDeduction` is run once
 * as a whole for the choice between standard and itemized. The cap on state and local taxes takes
 * each year's own pack; the other rules share the 2026 pack.
 */
import { expect, test } from 'vitest';
import { packForYear } from '../params/packForYear.ts';
import { charitableDeductionParametersForYear } from './charitableParameters.ts';
import {
  charitableAfterFloor,
  federalDeduction,
  saltCapForYear,
  section68Reduction,
  seniorDeductionAmount,
} from './deductions.ts';
import type { FederalTaxInput } from './taxInput.ts';

const { pack } = packForYear(2026);

// In 2026 the threshold is 500,000 × 1.01 = 505,000. An income of 605,000 is 100,000 above it and
// loses 30 % of that: 40,400 - 30,000 = 10,400. At 900,000 the result would be negative, so the
// 10,000 minimum holds.
test.each([
  [2024, 0, 10_000],
  [2025, 500_000, 40_000],
  [2025, 550_000, 25_000],
  [2026, 505_000, 40_400],
  [2026, 605_000, 10_400],
  [2026, 900_000, 10_000],
  [2027, 0, 40_804],
  [2029, 0, 41_624.16],
  [2030, 0, 10_000],
])('in %d an income of %d deducts state and local taxes up to %d', (year, magi, cap) => {
  expect(saltCapForYear(packForYear(year).pack, year, magi)).toBeCloseTo(cap, 2);
});

// The phase-out applies to each person before multiplying: a couple at 200,000 is 50,000 over its
// start, so 6 % leaves each 3,000, together 6,000.
test.each([
  [2028, 'single', 1, 75_000, 6_000],
  [2028, 'single', 1, 100_000, 4_500],
  [2028, 'single', 1, 175_000, 0],
  [2028, 'marriedFilingJointly', 2, 200_000, 6_000],
  [2028, 'marriedFilingJointly', 0, 0, 0],
  [2029, 'single', 1, 0, 0],
] as const)(
  'in %d a %s return with %d aged 65 and an income of %d has %d more to deduct',
  (year, status, aged, magi, amount) => {
    expect(seniorDeductionAmount(pack, year, status, aged, magi)).toBe(amount);
  },
);

// A tie goes to the standard deduction, so it takes one cent above 16,100 to itemize.
test.each([
  [16_100, false, 16_100],
  [16_100.01, true, 16_100.01],
])('deductions of %d are itemized: %s', (mortgageInterest, itemized, deduction) => {
  const input: FederalTaxInput = {
    year: 2026,
    filingStatus: 'single',
    ordinaryIncome: 90_000,
    capitalGains: 0,
    ssBenefits: 0,
    peopleAged65Plus: 0,
    itemizedDeductions: { stateAndLocalTaxes: 0, mortgageInterest, charitable: 0 },
  };
  expect(federalDeduction(pack, input, 90_000, 90_000)).toMatchObject({ itemized, deduction });
});

test('gifts count above half a percent of income from 2026 on', () => {
  // Null parameters make the function fall back on its constant rate. The floor is 500 here, so
  // 400 given in 2027 yields 0 rather than a negative amount.
  const gifts = (year: number, charitable: number) =>
    charitableAfterFloor(charitable, 100_000, year, null);
  expect([gifts(2025, 800), gifts(2026, 800), gifts(2027, 400)]).toEqual([800, 300, 0]);
});

// The 37 % bracket of a single return begins at 640,600.
test.each([
  [2025, 900_000, 0, 0],
  [2026, 677_600, 0, 2_000],
  [2027, 640_600, 0, 0],
  [2027, 677_600, 0, 2_000],
  [2027, 683_600, 6_000, 2_000],
  [2027, 900_000, 0, 4_000],
])(
  'in %d an income of %d less %d costs 74,000 of itemized deductions %d',
  (year, agi, senior, lost) => {
    const parameters = charitableDeductionParametersForYear(year);
    // At 677,600 the excess is 37,000, and 2/37 of it is 2,000. At 900,000 the excess is larger
    // than the deductions, so 2/37 of 74,000 is the most that can be lost.
    expect(
      section68Reduction(pack, 'single', 'single', 74_000, agi, senior, year, parameters),
    ).toBeCloseTo(lost, 9);
  },
);
