import { expect, test } from 'vitest';
import { interpolate } from './interpolate.ts';

test.each([
  [55, 10],
  [60, 10],
  [65, 15],
  [70, 20],
  [80, 20],
])('between 10 at 60 and 20 at 70, %d has %d', (at, value) => {
  expect(
    interpolate(
      [
        [60, 10],
        [70, 20],
      ],
      at,
    ),
  ).toBe(value);
  expect(interpolate([], at)).toBe(0);
});
