/*
 * Checks how the untaxed fraction is fixed for a year and how distributions use up the basis.
 */
import { expect, test } from 'vitest';
import { openIraProRataYear, splitIraDistribution } from './iraProRata.ts';

test.each([
  [20, 90, { basis: 20, nontaxableFraction: 20 / 90 }],
  [20, 10, { basis: 20, nontaxableFraction: 1 }],
  [20, 0, { basis: 20, nontaxableFraction: 1 }],
  [-5, 90, { basis: 0, nontaxableFraction: 0 }],
])('of %d in %d, a year opens with %j', (basis, aggregate, state) => {
  expect(openIraProRataYear(basis, aggregate)).toEqual(state);
});

test('a distribution takes its share until nothing untaxed is left', () => {
  const state = { basis: 100, nontaxableFraction: 0.2 };
  // The fraction alone would give 200, but only 100 of basis is left. The fraction stays 0.2 even
  // then.
  expect(splitIraDistribution(state, 1_000)).toEqual({
    nontaxable: 100,
    taxable: 900,
    next: { basis: 0, nontaxableFraction: 0.2 },
  });
  expect(splitIraDistribution(state, 0)).toEqual({ nontaxable: 0, taxable: 0, next: state });
});
