/*
 * Checks that a limit rises by completed steps and never falls: 150,000 grown by 3 % gains 4,500,
 * less than a step of 5,000, and stays put.
 */
import { expect, test } from 'vitest';
import { indexWithStatutoryRounding } from './statutoryRounding.ts';

test.each([
  [24_500, 1.024, 500, 25_000],
  [150_000, 1.03, 5_000, 150_000],
  [150_000, 1.04, 5_000, 155_000],
  [150_000, 1.025 ** 4, 5_000, 165_000],
  // In floating-point numbers the increase is a hair below 200.
  [1_000, 1.2, 100, 1_200],
  [150_000, 0.9, 5_000, 150_000],
])('%d grown by %d in steps of %d is %d', (figure, growth, step, indexed) => {
  expect(indexWithStatutoryRounding(figure, growth, step)).toBe(indexed);
});
