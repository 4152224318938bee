import { expect, test } from 'vitest';
import { createRng, type Rng, sampleChiSquare } from './rng.ts';

function draws(rng: Rng, count: number): number[] {
  return Array.from({ length: count }, () => rng.next());
}

test('a seed always gives the same numbers', () => {
  expect(draws(createRng(0), 3)).toEqual([
    0.26642920868471265, 0.0003297457005828619, 0.2232720274478197,
  ]);
  expect(createRng(1).next()).toBe(0.6270739405881613);
});

test.each([
  [-1, 4_294_967_295],
  [2.9, 2],
  [Number.NaN, 0],
])('the seeds %d and %d are one', (seed, same) => {
  expect(draws(createRng(seed), 5)).toEqual(draws(createRng(same), 5));
});

test('a normal keeps its twin for the next call, whatever is drawn between', () => {
  const rng = createRng(1);
  expect(rng.nextNormal()).toBe(0.9659740590152261);
  const [, , third] = draws(createRng(1), 3);
  expect(rng.next()).toBe(third);
  expect(rng.nextNormal()).toBe(0.016605805257500644);
});

test('a whole number takes one draw, even when there is no choice', () => {
  const rng = createRng(5);
  const [, second = 0] = draws(createRng(5), 2);
  expect(rng.nextInt(1)).toBe(0);
  expect(rng.nextInt(10)).toBe(Math.floor(second * 10));
});

test('chi-square draws have the mean and the variance of their degrees of freedom', () => {
  const rng = createRng(3);
  const values = Array.from({ length: 20_000 }, () => sampleChiSquare(rng, 5));
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
  const variance = values.reduce((sum, value) => sum + (value - mean) ** 2, 0) / values.length;
  expect(Math.abs(mean - 5)).toBeLessThan(0.1);
  expect(Math.abs(variance - 10)).toBeLessThan(0.6);
});

test('a chi-square draw leaves the kept normal alone', () => {
  const rng = createRng(1);
  rng.nextNormal();
  sampleChiSquare(rng, 2);
  expect(rng.nextNormal()).toBe(0.016605805257500644);
});

test('too few degrees of freedom are refused', () => {
  expect(() => sampleChiSquare(createRng(1), 1.9)).toThrow(
    new RangeError(
      'sampleChiSquare needs a finite df of at least 2 (shape df/2 of at least 1); got 1.9.',
    ),
  );
});
