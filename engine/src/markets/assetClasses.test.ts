/*
 * Tests how allocations become figures for a year. Weights turn into fractions in the order US
 * stocks, international stocks, bonds, cash; a policy gives such a vector for a year; and
 * blending, drift and turnover work on the vectors. The last test puts these together for whole
 * accounts. Expected numbers rest on the default class parameters, so changing those changes the
 * results here.
 */
import { expect, test } from 'vitest';
import type { AssetAllocationPolicy } from '../model/accountCommon.ts';
import type { Account } from '../model/accounts.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { DEFAULT_ASSET_CLASS_PARAMS } from './assetClassDefaults.ts';
import {
  blendedReturnPct,
  blendedTaxableYield,
  driftWeights,
  expectedAccountReturnPct,
  planUsesAssetAllocation,
  rebalanceTurnoverFraction,
  resolveAssetClassParams,
  targetWeightsAt,
  weightsToVector,
} from './assetClasses.ts';

const weights = (usStocks: number, intlStocks: number, bonds: number, cash: number) => ({
  usStocks,
  intlStocks,
  bonds,
  cash,
});
const STOCKS = weights(100, 0, 0, 0);
const HALVES = weights(50, 0, 50, 0);
const BONDS = weights(0, 0, 100, 0);
const CASH = weights(0, 0, 0, 100);

const closeTo = (vector: readonly number[]) => vector.map((value) => expect.closeTo(value, 12));

// Weights are divided by their sum: 30 and 20 out of 50 give 0.6 and 0.4. The -20 counts as 0,
// which leaves 50 and 50 out of 100. Without any weight, everything is cash.
test.each([
  ['normal', weights(60, 0, 40, 0), [0.6, 0, 0.4, 0]],
  ['not quite a hundred', weights(30, 0, 20, 0), [0.6, 0, 0.4, 0]],
  ['with a negative one', weights(50, -20, 50, 0), [0.5, 0, 0.5, 0]],
  ['nothing', weights(0, 0, 0, 0), [0, 0, 0, 1]],
])('weights (%s) become fractions', (_, given, vector) => {
  expect(weightsToVector(given)).toEqual(closeTo(vector));
});

/**
 * The years are left out here because each case adds its own.
 */
const linear = { mode: 'linear', rebalancing: 'annual', from: STOCKS, to: BONDS } as const;
/**
 * The stages are out of order and 2030 occurs twice, so the cases show that order does not matter
 * between years, but that the later entry wins within one.
 */
const staged: AssetAllocationPolicy = {
  mode: 'staged',
  rebalancing: 'annual',
  stages: [
    { fromYear: 2040, weights: CASH },
    { fromYear: 2030, weights: BONDS },
    { fromYear: 2030, weights: HALVES },
  ],
};
const custom: AssetAllocationPolicy = {
  mode: 'custom',
  rebalancing: 'annual',
  targets: [
    { year: 2040, weights: BONDS },
    { year: 2030, weights: STOCKS },
    { year: 2050, weights: HALVES },
    { year: 2050, weights: CASH },
  ],
};

// In 2034 the linear policy has gone 4 of its 10 years, so 0.6 is still in stocks. With no length
// it stays at `from`. Before its first year, a staged or custom policy uses its earliest entry.
// Custom targets are interpolated: 2035 lies midway between stocks in 2030 and bonds in 2040.
test.each<[string, AssetAllocationPolicy, number, readonly number[]]>([
  ['linear, under way', { ...linear, startYear: 2030, endYear: 2040 }, 2034, [0.6, 0, 0.4, 0]],
  ['linear, done', { ...linear, startYear: 2030, endYear: 2040 }, 2041, [0, 0, 1, 0]],
  ['linear, of no length', { ...linear, startYear: 2030, endYear: 2030 }, 2050, [1, 0, 0, 0]],
  ['staged, before the first', staged, 2026, [0, 0, 1, 0]],
  ['staged, two from one year', staged, 2030, [0.5, 0, 0.5, 0]],
  ['staged, the last', staged, 2060, [0, 0, 0, 1]],
  ['custom, before the first', custom, 2026, [1, 0, 0, 0]],
  ['custom, half way', custom, 2035, [0.5, 0, 0.5, 0]],
  ['custom, on a target', custom, 2040, [0, 0, 1, 0]],
  ['custom, two on the last year', custom, 2050, [0, 0, 0, 1]],
  ['custom, after the last', custom, 2051, [0, 0, 0, 1]],
])('%s', (_, policy, year, vector) => {
  expect(targetWeightsAt(policy, year)).toEqual(closeTo(vector));
});

test('a mix returns and pays out what its parts do', () => {
  const mix = [0.6, 0, 0.4, 0];
  // 0.6 × 7 + 0.4 × 4 = 5.8. Below, interest is 0.4 × 4 = 1.6 and dividends are 0.6 × 1.5 = 0.9,
  // all of them from US stocks, hence their ratio of 0.95.
  expect(blendedReturnPct(mix, DEFAULT_ASSET_CLASS_PARAMS)).toBeCloseTo(5.8, 12);
  expect(blendedTaxableYield(mix, DEFAULT_ASSET_CLASS_PARAMS)).toEqual({
    interestYieldPct: expect.closeTo(1.6, 12),
    dividendYieldPct: expect.closeTo(0.9, 12),
    qualifiedRatio: expect.closeTo(0.95, 12),
  });
  // Bonds pay no dividends, so there is nothing to weight a ratio by, and the default applies.
  expect(blendedTaxableYield([0, 0, 1, 0], DEFAULT_ASSET_CLASS_PARAMS).qualifiedRatio).toBe(0.85);
});

test('a plan sets single figures of a class, zero too', () => {
  const params = resolveAssetClassParams({ bonds: { returnPct: 0 } });
  expect(params.bonds).toEqual({ ...DEFAULT_ASSET_CLASS_PARAMS.bonds, returnPct: 0 });
  expect(params.cash).toEqual(DEFAULT_ASSET_CLASS_PARAMS.cash);
});

// Stocks that double grow from 0.5 to 1 beside 0.5 in bonds, which makes 2/3 and 1/3 of 1.5. A
// loss of 120% stops at nothing instead of going negative. If the total is 0, no shares can be
// formed and the old weights stay.
test.each([
  ['a year of returns', [0.5, 0, 0.5, 0], [100, 0, 0, 0], [2 / 3, 0, 1 / 3, 0]],
  ['a class that loses more than all', [0.5, 0, 0.5, 0], [-120, 0, 0, 0], [0, 0, 1, 0]],
  ['a year that leaves nothing', [0.5, 0, 0.5, 0], [-100, 0, -100, 0], [0.5, 0, 0.5, 0]],
])('weights after %s', (_, before, returns, after) => {
  expect(driftWeights(before, returns)).toEqual(closeTo(after));
});

test('what is sold to rebalance is what stands above its target', () => {
  // Only the 0.1 of stocks above target counts; the matching purchase of bonds is not added to it.
  expect(rebalanceTurnoverFraction([0.7, 0, 0.3, 0], [0.6, 0, 0.4, 0])).toBeCloseTo(0.1, 12);
});

test('an account returns what its allocation does, else its own figure, else the plan default', () => {
  const plan = samplePlan();
  const account = (id: string) => plan.accounts.find((row) => row.id === id) as Account;
  const allocation: AssetAllocationPolicy = {
    mode: 'static',
    rebalancing: 'annual',
    weights: HALVES,
  };
  // The plan default of 4.2 differs from the other figures, so each result shows where it came
  // from.
  const returnOf = (row: Account) =>
    expectedAccountReturnPct(row, { ...plan.assumptions, defaultReturnPct: 4.2 }, 2030);
  const allocated = { ...account('ira'), annualReturnPct: 9, allocation } as Account;
  // Half of 7 plus half of 4 is 5.5, which takes precedence over the account's own 9.
  expect(returnOf(allocated)).toBeCloseTo(5.5, 12);
  // For the savings account the same allocation has no effect, and its own 1 stands.
  expect(returnOf({ ...account('savings'), annualReturnPct: 1, allocation } as Account)).toBe(1);
  expect(returnOf(account('roth'))).toBe(4.2);
  expect(planUsesAssetAllocation(plan)).toBe(false);
  // One account with an allocation is enough.
  expect(planUsesAssetAllocation({ accounts: [account('roth'), allocated] })).toBe(true);
});
