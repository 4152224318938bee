/*
 * Checks both payment methods on one balance and age, including the edge cases of a zero rate and
 * an empty account.
 */
import { expect, test } from 'vitest';
import { packForYear } from '../../params/packForYear.ts';
import { seppAnnualAmount } from './sepp.ts';

const { pack } = packForYear(2026);

// IRS table: 36.2 years at 50. At 5 % over 36.2 years, 400,000 buy 24,125 a year.
test('a series pays a share of the balance, or a level amount', () => {
  expect(seppAnnualAmount(pack, 'rmd', 400_000, 50)).toBeCloseTo(11_049.72, 2);
  expect(seppAnnualAmount(pack, 'amortization', 400_000, 50)).toBeCloseTo(24_125, 0);
  // At a rate of 0 the annuity formula would be 0 / 0, so the amount falls back to balance over
  // years, as with `rmd`.
  expect(seppAnnualAmount(pack, 'amortization', 400_000, 50, 0)).toBeCloseTo(11_049.72, 2);
  expect(seppAnnualAmount(pack, 'amortization', 0, 50)).toBe(0);
});
