/*
 * Checks how a sale divides an account's single cost basis, and which amounts are refused.
 */
import { expect, test } from 'vitest';
import { aggregateBasisSale } from './aggregateBasisSale.ts';

const sale = (value: number, basis: number, proceeds: number) =>
  aggregateBasisSale({
    openingFairMarketValue: value,
    openingCostBasis: basis,
    saleProceeds: proceeds,
  });

// Selling 50,000 out of 200,000 is a quarter, so it recovers 37,500 of the 150,000 basis and gains
// 12,500. The last case would divide zero by zero if a sale of nothing were not handled first.
test.each([
  ['part, with a gain', [200_000, 150_000, 50_000], [37_500, 12_500, 150_000, 112_500]],
  ['all, with a loss', [100, 140, 100], [140, -40, 0, 0]],
  ['nothing', [100, 40, -0], [0, 0, 100, 40]],
  ['nothing out of nothing', [0, 40, 0], [0, 0, 0, 40]],
] as const)('selling %s', (_, [value, basis, proceeds], [recovered, gain, ...remaining]) => {
  const result = sale(value, basis, proceeds);
  // The comparison tells -0 from 0, so the sale of -0 also proves that the sign is dropped.
  expect(result).toStrictEqual({
    openingFairMarketValue: value,
    openingCostBasis: basis,
    saleProceeds: proceeds + 0,
    recoveredCostBasis: recovered,
    realizedCapitalGainOrLoss: gain,
    remainingFairMarketValue: remaining[0],
    remainingCostBasis: remaining[1],
  });
  expect(Object.isFrozen(result)).toBe(true);
});

// In the first case all three amounts are bad, which fixes the order of the checks.
test.each([
  [[Number.NaN, -1, -1], 'Opening fair market value must be a finite nonnegative number'],
  [[1, -1, -1], 'Opening cost basis must be a finite nonnegative number'],
  [[1, 1, -1], 'Sale proceeds must be a finite nonnegative number'],
  [[1, 1, 1.01], 'Sale proceeds cannot exceed opening fair market value'],
] as const)('%j is refused', ([value, basis, proceeds], message) => {
  expect(() => sale(value, basis, proceeds)).toThrow(new RangeError(message));
});
