/*
 * Checks the class shocks from the matrix factor up to the sampler. The factor is multiplied back
 * into its correlations, and the sampler runs on normals that count upwards, so that its shocks
 * can be worked out by hand. The lognormal transform is integrated numerically, and bad
 * configurations have to fail with their exact message.
 */
import { expect, test } from 'vitest';
import type { Rng } from '../foundation/rng.ts';
import {
  additiveShockPct,
  type ClassSeries,
  choleskyDecompose,
  makeClassShockSampler,
  meanPreservingLognormalShockPct,
} from './classShocks.ts';

const volatilityPctByClass = { usStocks: 20, intlStocks: 10, bonds: 5, cash: 0 };

/** Gives 1, 2, 3, … as normals. */
function countingNormals(): Rng {
  let count = 0;
  const none = () => {
    throw new Error('only normals are drawn');
  };
  return { next: none, nextInt: none, nextNormal: () => ++count };
}

function emptySeries(): ClassSeries {
  return { usStocks: [], intlStocks: [], bonds: [], cash: [] };
}

test('the factor of the default correlations gives them back', () => {
  const correlations = [
    [1, 0.75, 0.1, 0],
    [0.75, 1, 0.1, 0],
    [0.1, 0.1, 1, 0.2],
    [0, 0, 0.2, 1],
  ];
  const lower = choleskyDecompose(correlations);
  expect(lower.map(([first]) => first)).toEqual([1, 0.75, 0.1, 0]);
  correlations.forEach((row, i) => {
    row.forEach((correlation, j) => {
      const product = lower[i]?.reduce((sum, value, k) => sum + value * (lower[j]?.[k] ?? 0), 0);
      expect(product).toBeCloseTo(correlation, 12);
    });
  });
});

test('the first class moves with the market, the others with three normals of their own', () => {
  const sampler = makeClassShockSampler({ volatilityPctByClass });
  const series = emptySeries();
  const rng = countingNormals();
  sampler?.sampleYear(rng, 0.5, series, 0, additiveShockPct);
  // The common scale of 2 doubles the shock of the first class: 0.5 * 2 * 20 = 20.
  sampler?.sampleYear(rng, 0.5, series, 1, additiveShockPct, 2);
  expect(series.usStocks).toEqual([10, 20]);
  // The first normal drawn is 1, so the factor is 0.375 + 0.661 = 1.036, and a volatility of 10
  // makes the shock about 10.36.
  expect(series.intlStocks[0]).toBeCloseTo(10 * (0.75 * 0.5 + Math.sqrt(1 - 0.75 ** 2) * 1), 12);
  expect(series.cash).toEqual([0, 0]);
  // Two years took three normals each, 1 to 6, even though cash has no volatility.
  expect(rng.nextNormal()).toBe(7);
});

test('a market without classes has no sampler', () => {
  expect(makeClassShockSampler(undefined)).toBeNull();
});

test('a lognormal shock is zero on average', () => {
  let mean = 0;
  // Sums shock times normal density in steps of 0.01. Beyond 8 standard deviations the density is
  // too small to matter at nine decimals.
  for (let x = -8; x <= 8; x += 0.01) {
    const density = Math.exp(-(x ** 2) / 2) / Math.sqrt(2 * Math.PI);
    mean += meanPreservingLognormalShockPct(x, 0.2) * density * 0.01;
  }
  expect(mean).toBeCloseTo(0, 9);
});

/**
 * Two perfectly correlated classes leave a second pivot of 1 - 1 * 1 = 0, which the decomposition
 * refuses.
 */
const same = [
  [1, 1],
  [1, 1],
];

// The first row has both a bad matrix and a bad volatility, which fixes that the matrix is checked
// first.
test.each([
  [
    { volatilityPctByClass: { ...volatilityPctByClass, bonds: -4 }, correlations: same },
    'Correlation matrix is not positive definite: the Cholesky pivot at row 1 is 0, not a positive number.',
  ],
  [
    { volatilityPctByClass: { ...volatilityPctByClass, bonds: -4 } },
    'Class volatility for bonds must be a finite number of at least 0 percentage points; got -4.',
  ],
  [
    // Parsed, because the types would refuse a configuration without volatilities.
    JSON.parse('{ "volatilityPctByClass": {} }'),
    'Class volatility for usStocks must be a finite number of at least 0 percentage points; got none.',
  ],
])('%j is refused', (config, message) => {
  expect(() => makeClassShockSampler(config)).toThrow(new RangeError(message));
});
