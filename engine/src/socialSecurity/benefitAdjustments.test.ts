/*
 * Checks the assumed yearly increase of benefits and the assumed cut, each as a factor for a year.
 */
import { expect, test } from 'vitest';
import { flatInflationPath } from '../params/indexing.ts';
import {
  socialSecurityColaAssumptionPct,
  socialSecurityColaFactor,
  socialSecurityHaircutFactor,
} from './benefitAdjustments.ts';

test.each([
  [{ mode: 'matchInflation' }, 3, 1.03 ** 4],
  [{ mode: 'fixed', annualPct: 2 }, 2, 1.02 ** 4],
] as const)('benefits grow by the plan’s assumption: %o', (ssCola, pct, factor) => {
  // Inflation is 3 % in both cases, so the fixed mode passes only if it ignores the inflation
  // path.
  expect(socialSecurityColaAssumptionPct({ ssCola, inflationPct: 3 })).toBe(pct);
  const inflation = flatInflationPath(0.03);
  // From 2026 to 2030 there are four increases, hence the fourth power. The first year itself has
  // none.
  expect(socialSecurityColaFactor(ssCola, inflation, 2026, 2030)).toBeCloseTo(factor, 12);
  expect(socialSecurityColaFactor(ssCola, inflation, 2026, 2026)).toBe(1);
});

test('a cut holds from its first year on', () => {
  // A cut of 17 % leaves 1 − 17 / 100 = 0.83, with no end year. Without a cut the factor is 1.
  const cut = { fromYear: 2034, cutPct: 17 };
  expect([2033, 2034, 2050].map((year) => socialSecurityHaircutFactor(cut, year))).toEqual([
    1, 0.83, 0.83,
  ]);
  expect(socialSecurityHaircutFactor(null, 2040)).toBe(1);
});
