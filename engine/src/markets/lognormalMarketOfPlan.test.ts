/*
 * Pins down the whole market configuration built from a plan, first without and then with an
 * account that has an allocation, so that an extra or missing key fails the test.
 */
import { expect, test } from 'vitest';
import type { Account } from '../model/accounts.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { buildLognormalModelConfigForPlan } from './lognormalMarketOfPlan.ts';

test('a market has asset classes where an account of the plan has them', () => {
  const plan = samplePlan();
  plan.assumptions.inflationPct = 3;
  plan.assumptions.assetClassParams = { bonds: { volatilityPct: 0 } };
  const withoutClasses = { type: 'lognormal', inflationMeanPct: 3, returnVolPct: 12 };
  expect(buildLognormalModelConfigForPlan(plan)).toStrictEqual(withoutClasses);

  const allocation = {
    mode: 'static',
    rebalancing: 'none',
    weights: { usStocks: 60, intlStocks: 0, bonds: 40, cash: 0 },
  } as const;
  const accounts = plan.accounts.map((account) =>
    account.type === 'roth' ? ({ ...account, allocation } as Account) : account,
  );
  // The 0 for bonds comes from the plan's override, which must survive as a real value; the other
  // classes show their defaults.
  expect(buildLognormalModelConfigForPlan({ ...plan, accounts }, 15)).toStrictEqual({
    ...withoutClasses,
    returnVolPct: 15,
    classShocks: {
      volatilityPctByClass: { usStocks: 19.6, intlStocks: 21, bonds: 0, cash: 0.5 },
    },
  });
});
