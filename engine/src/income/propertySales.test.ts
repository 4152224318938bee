/*
 * Checks the tax on a property sale, first through `propertySaleTax` alone, then through
 * `fixedAssetDispositions`, which also picks the year of sale and pays off a reverse mortgage.
 * Both parts use a price of 800,000 and selling costs of 6%, so their figures can be compared.
 */
import { expect, test } from 'vitest';
import type { Account } from '../model/accounts.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { packForYear } from '../params/packForYear.ts';
import { fixedAssetDispositions, type PropertySale, propertySaleTax } from './propertySales.ts';

const { pack } = packForYear(2026);
/**
 * Costs are 48,000 and net proceeds 752,000, so the gain over the basis is 452,000.
 */
const sale: PropertySale = {
  salePrice: 800_000,
  costBasis: 300_000,
  sellingCostPct: 6,
  filingStatus: 'marriedFilingJointly',
  pack,
};

// For a single person, 250,000 of the gain is excluded and 202,000 is taxed. In the last case the
// basis exceeds the net proceeds, so the gain is 0 and no depreciation is recaptured.
test.each<[string, Partial<PropertySale>, readonly [number, number, number]]>([
  ["a couple's home", { primaryResidence: true }, [0, 0, 452_000]],
  ["a single person's", { primaryResidence: true, filingStatus: 'single' }, [0, 202_000, 250_000]],
  ['a rental', { depreciationRecapture: 50_000 }, [50_000, 402_000, 0]],
  [
    'a home once let',
    { primaryResidence: true, depreciationRecapture: 50_000 },
    [50_000, 0, 402_000],
  ],
  ['at a loss', { costBasis: 790_000, depreciationRecapture: 50_000 }, [0, 0, 0]],
])('of %s, tax sees the gain', (_, changes, [ordinaryGain, capitalGain, excludedGain]) => {
  expect(propertySaleTax({ ...sale, ...changes })).toEqual({
    netProceeds: 752_000,
    sellingCosts: 48_000,
    ordinaryGain,
    capitalGain,
    excludedGain,
  });
});

const home = samplePlan().accounts.find(({ id }) => id === 'home');

function salesIn(year: number, changes: object, loanBalance?: number) {
  return fixedAssetDispositions({
    accounts: [{ ...home, sellingCostPct: 6, plannedSaleYear: 2030, ...changes } as Account],
    year,
    startYear: 2026,
    propertyValues: new Map([['home', 780_000]]),
    // Raises 780,000 to a price of 800,000. Rounding in this product is why the amounts are
    // compared with `closeTo`.
    inflRateAt: () => 20 / 780,
    filingStatus: 'single',
    pack,
    hecmStates: new Map(loanBalance === undefined ? [] : [['home', { loanBalance }]]),
  });
}

// The loan lowers the proceeds but not the gain. A loan of 900,000 takes only the 752,000 that is
// there, and is still closed.
test.each([
  ['without a loan', undefined, 752_000, null],
  ['with a loan', 100_000, 652_000, 'home'],
  ['with a loan above its price', 900_000, 0, 'home'],
])('a home sold %s', (_, loanBalance, netProceedsAfterHecm, closesHecmForAccountId) => {
  const amounts = {
    netProceedsAfterHecm: expect.closeTo(netProceedsAfterHecm, 6),
    ordinaryGain: 0,
    capitalGain: expect.closeTo(452_000, 6),
  };
  expect(salesIn(2030, { costBasis: 300_000 }, loanBalance)).toEqual([
    {
      propertyAccountId: 'home',
      ...amounts,
      closesHecmForAccountId,
      record: { propertyAccountId: 'home', ...amounts },
    },
  ]);
});

// A sale planned for 2020 happens in 2026, the projection's first year.
test.each([
  ['in its year', 2030, { costBasis: 1 }, 1],
  ['in no other', 2031, { costBasis: 1 }, 0],
  ['in the first year, if planned for the past', 2026, { costBasis: 1, plannedSaleYear: 2020 }, 1],
  ['never, if it stays', 2030, { costBasis: 1, plannedSaleYear: null }, 0],
  ['elsewhere, without a cost basis', 2030, {}, 0],
])('a property is sold here %s', (_, year, changes, count) => {
  expect(salesIn(year, changes)).toHaveLength(count);
});
