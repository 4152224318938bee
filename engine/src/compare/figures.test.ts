import { expect, test } from 'vitest';
import { compareNullableScalars, compareScalars } from './figures.ts';

test.each([
  [100, 250, 150],
  [250, 100, -150],
  [0, 0, 0],
  [null, 5, null],
  [null, null, null],
])('from %s to %s is %s', (baseline, proposal, delta) => {
  expect(compareNullableScalars(baseline, proposal)).toEqual({ baseline, proposal, delta });
});

test.each([
  [Number.NaN, Number.NaN, 'baseline'],
  [1, Number.POSITIVE_INFINITY, 'proposal'],
  [-1e308, 1e308, 'difference'],
])('of %d and %d, the %s is refused', (baseline, proposal, role) => {
  const refusal = expect.objectContaining({ name: 'NonFiniteComparisonError', role });
  expect(() => compareScalars(baseline, proposal)).toThrow(refusal);
  if (role === 'proposal') expect(() => compareNullableScalars(null, proposal)).toThrow(refusal);
});
