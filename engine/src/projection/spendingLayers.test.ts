import { expect, test } from 'vitest';
import { attributeShortfall, splitAnnualSpendingLayers } from './spendingLayers.ts';

test('what a household wants beyond its floor can be cut', () => {
  const spending = { baseAnnualNominal: 60_000, requiredAnnualNominal: 45_000 };
  expect(splitAnnualSpendingLayers({ ...spending, idealAnnualNominal: 5_000 })).toEqual({
    requiredLifestyle: 45_000,
    discretionaryLifestyle: 15_000,
    targetLifestyle: 15_000,
    idealLifestyle: 5_000,
    excessLifestyle: 0,
  });
});

test.each([
  [0, [0, 0, 0, 0]],
  [5, [0, 0, 0, 5]],
  [15, [0, 0, 5, 10]],
  [40, [0, 20, 10, 10]],
  [60, [10, 40, 10, 10]],
  [200, [40, 70, 10, 10]],
])('where %d of 90 are missing, they are missing from above', (missing, expected) => {
  const shortfall = attributeShortfall({
    requiredSpending: 40,
    targetSpending: 70,
    idealSpending: 10,
    excessSpending: 10,
    fundedSpending: 90,
    withdrawalShortfall: missing,
  });
  expect(Object.values(shortfall)).toEqual(expected);
});
