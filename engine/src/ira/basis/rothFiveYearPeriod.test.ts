/*
 * Checks that money arriving starts only a tracked period that has not begun, and that a joined
 * pool takes the earlier start.
 */
import { expect, test } from 'vitest';
import {
  rothFiveYearPeriodAfterTreatAsOwn,
  startRothFiveYearPeriod,
} from './rothFiveYearPeriod.ts';
import type { RothBasisState } from './rothOrdering.ts';

const pool: RothBasisState = { contributionBasis: 0, conversionLayers: [] };

test.each<[RothBasisState, RothBasisState]>([
  [pool, pool],
  [
    { ...pool, fiveYearPeriodStartYear: null },
    { ...pool, fiveYearPeriodStartYear: 2030 },
  ],
  [
    { ...pool, fiveYearPeriodStartYear: 2027 },
    { ...pool, fiveYearPeriodStartYear: 2027 },
  ],
])('case %#: money arrives in 2030', (before, after) => {
  // The function writes to its argument, and `pool` is shared by the cases.
  const state = { ...before };
  startRothFiveYearPeriod(state, 2030);
  // A strict comparison also notices an untracked period that became an explicit `undefined`.
  expect(state).toStrictEqual(after);
});

test.each([
  [undefined, undefined],
  [null, 2020],
  [2018, 2018],
  [2024, 2020],
])('a pool begun in %s is joined by one begun in 2020', (ownStart, start) => {
  expect(rothFiveYearPeriodAfterTreatAsOwn(ownStart, 2020)).toBe(start);
});
