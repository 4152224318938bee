/*
 * Checks the phases that each spending shape gives for several retirement ages, and the steps,
 * rounding and limits of a steady yearly change.
 */
import { expect, test } from 'vitest';
import { annualDeltaPhases, type SpendingShape, spendingShapePhases } from './spendingShapes.ts';

test.each<[SpendingShape, number, [number, number][]]>([
  ['flat', 65, []],
  [
    'smile',
    62,
    [
      [75, 0.9],
      [85, 0.8],
    ],
  ],
  [
    'smile',
    80,
    [
      [75, 0.9],
      [85, 0.8],
    ],
  ],
  [
    'frontLoaded',
    62,
    [
      [62, 1.1],
      [75, 1],
    ],
  ],
  [
    'frontLoaded',
    74.4,
    [
      [74, 1.1],
      [75, 1],
    ],
  ],
  ['frontLoaded', 74.5, []],
  [
    'frontLoaded',
    35,
    [
      [40, 1.1],
      [75, 1],
    ],
  ],
  // The multipliers are 0.99 to the power of the years since age 80.
  [
    'smirk',
    80,
    [
      [85, 0.95],
      [90, 0.9],
      [95, 0.86],
      [100, 0.82],
    ],
  ],
])('%s from %d on', (shape, retirementAge, phases) => {
  // `Object.values` turns a phase into a pair, so `fromAge` has to be written before `multiplier`
  // in the phases.
  expect(spendingShapePhases(shape, retirementAge).map(Object.values)).toEqual(phases);
});

test('a steady change goes on in steps, within what a plan takes', () => {
  expect(annualDeltaPhases(0, 65)).toEqual([]);
  const [first, ...falling] = annualDeltaPhases(-1.5, 30);
  // Retirement at 30 is raised to 40, so the first step is at 45: 0.985 to the power of 5 is about
  // 0.927, rounded to 0.93.
  expect(first).toEqual({ fromAge: 45, multiplier: 0.93 });
  let least = 0.93;
  for (const { multiplier } of falling) {
    expect(multiplier).toBeLessThanOrEqual(least);
    least = multiplier;
  }
  // 35 years at 5 percent would give about 5.5, which is capped at 3.
  expect(annualDeltaPhases(5, 65).at(-1)).toEqual({ fromAge: 100, multiplier: 3 });
});
