import { expect, test } from 'vitest';
import { placeAfterKey } from './useRowsInSight.ts';

test.each([
  ['ArrowDown', 1, 3, 2],
  ['ArrowDown', 2, 3, 2],
  ['ArrowDown', -1, 3, 0],
  ['ArrowUp', 0, 3, 0],
  ['End', 0, 3, 2],
  ['Home', 2, 3, 0],
  ['Enter', 1, 3, null],
  ['End', -1, 0, null],
])('%s in row %i of %i leads to %s', (key, place, count, next) => {
  expect(placeAfterKey(key, place, count)).toBe(next);
});
