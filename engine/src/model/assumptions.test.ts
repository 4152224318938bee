/*
 * Checks that a plan's assumptions survive parsing unchanged and in schema order, that three rates
 * have defaults, and that values outside the limits are refused.
 */
import { expect, test } from 'vitest';
import { assumptionsSchema } from './assumptions.ts';

/**
 * State tax 20, local tax 10 and heirs' tax 50 sit exactly on their upper limits, which shows that
 * the limits are inclusive.
 */
const assumptions = {
  inflationPct: 2.5,
  healthcareExtraInflationPct: 3,
  defaultReturnPct: 5.5,
  ssCola: { mode: 'fixed', annualPct: 2 },
  ssHaircut: { fromYear: 2034, cutPct: 17 },
  stateEffectiveTaxPct: 20,
  localIncomeTaxPct: 10,
  recentAnnualMagi: 90_000,
  historicalAnnualMagiByYear: { '2024': 80_000, '2025': 0 },
  heirTaxRatePct: 50,
  heirTaxByClass: { traditional: 0, hsa: 35 },
  safeWithdrawalRatePct: 0.1,
  assetClassParams: {
    bonds: {
      returnPct: 4,
      volatilityPct: 6,
      interestYieldPct: 4,
      dividendYieldPct: 0,
      qualifiedRatioPct: 0,
    },
  },
};

test('all that a plan assumes is kept, in its order', () => {
  const shuffled = Object.fromEntries(Object.entries(assumptions).reverse());
  // Compared as text because `toEqual` would not notice a different order of members.
  expect(JSON.stringify(assumptionsSchema.parse(shuffled))).toBe(JSON.stringify(assumptions));
});

test('three rates have a standard value', () => {
  const { localIncomeTaxPct, heirTaxRatePct, safeWithdrawalRatePct, ...given } = assumptions;
  expect(assumptionsSchema.parse(given)).toEqual({
    ...given,
    localIncomeTaxPct: 0,
    heirTaxRatePct: 25,
    safeWithdrawalRatePct: 4,
  });
});

test.each([
  { ssHaircut: undefined },
  { ssCola: { mode: 'fixed' } },
  { stateEffectiveTaxPct: 20.5 },
  { localIncomeTaxPct: 10.01 },
  { safeWithdrawalRatePct: 0 },
  { historicalAnnualMagiByYear: { '24': 1 } },
  { historicalAnnualMagiByYear: { '2024a': 1 } },
  { historicalAnnualMagiByYear: { '2024': -1 } },
])('a plan cannot assume %j', (change) => {
  // Exactly one issue proves that the changed member alone is at fault. `ssHaircut` may be null
  // but not undefined, and a withdrawal rate of 0 is excluded.
  expect(assumptionsSchema.safeParse({ ...assumptions, ...change }).error?.issues).toHaveLength(1);
});
