import { expect, test } from 'vitest';
import { deepFreeze, same } from './plainData.ts';

test.each([
  [{ a: 1, b: [2] }, { b: [2], a: 1 }, true],
  [Number.NaN, Number.NaN, true],
  [0, -0, false],
  [[1, 2], [2, 1], false],
  [[1], { 0: 1 }, false],
  [{ a: undefined }, {}, false],
  [{ a: undefined }, { b: undefined }, false],
  [new Map([['a', 1]]), new Map([['a', 1]]), false],
  [new Map(), {}, false],
  [null, {}, false],
])('%j and %j hold the same data: %s', (left, right, expected) => {
  expect(same(left, right)).toBe(expected);
  expect(same(right, left)).toBe(expected);
});

test('a frozen record is frozen to its depth', () => {
  const frozen = deepFreeze({ rows: [{ amount: 1 }] });
  expect(() => {
    (frozen.rows[0] as { amount: number }).amount = 2;
  }).toThrow(TypeError);
});
