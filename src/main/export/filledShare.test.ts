import { expect, test } from 'vitest';
import { filledShareOf } from './filledShare.ts';

const GIB = 2 ** 30;

test.each([
  ['one store has many bytes', [[0.8 * GIB, 10]], 0.8],
  ['one store has many records', [[1000, 70_000]], 0.7],
  ['all stores together have many bytes', Array(3).fill([0.6 * GIB, 10]), 0.9],
  ['all stores together have many records', Array(4).fill([1000, 50_000]), 0.8],
])('the nearest limit counts: %s', (_what, sizes: number[][], share) => {
  const components = sizes.map(([byteLength = 0, logicalCount = 0]) => ({
    path: '',
    sha256: '',
    byteLength,
    logicalCount,
  }));
  const logicalRecords = components.reduce((sum, { logicalCount }) => sum + logicalCount, 0);
  const totals = { components: components.length, logicalRecords };
  expect(filledShareOf({ components, totals })).toBeCloseTo(share);
});
