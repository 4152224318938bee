/*
 * Checks remaining years read from the table, and the search for the hazard that stretches or
 * shortens them by a multiplier.
 */
import { expect, test } from 'vitest';
import { baselineRemainingYears, hazardForExpectancyMultiplier } from './remainingYears.ts';
import { expectedYears, type Sex, survivalCurve } from './survival.ts';

// 65.5 averages the entries of 65 and 66. Ages outside the table are clamped: -3 reads the entry
// of 0, and 130 reads just short of the last one.
test.each<[number, Sex, number]>([
  [65, 'male', 18.12],
  [65.5, 'female', 20.265],
  [65, 'average', 19.39],
  [-3, 'male', 75.79],
  [130, 'female', 0.58],
])('at %d a person (%s) has %d years left', (age, sex, years) => {
  expect(baselineRemainingYears(age, sex)).toBeCloseTo(years, 7);
});

test.each<[Sex, number]>([
  ['male', 1.2],
  ['female', 0.75],
  ['average', 1.1],
])('the hazard found for %s makes a life %d times as long', (sex, multiplier) => {
  const years = (hazard: number) => expectedYears(survivalCurve(65, sex, hazard).survivalTo);
  // The solver floors 65.7 to 65, which is why the curves above start at 65.
  const hazard = hazardForExpectancyMultiplier(65.7, sex, multiplier);
  expect(years(hazard) / years(1)).toBeCloseTo(multiplier, 9);
});

// A multiplier of 1 returns before any search. The other two lie beyond what the bounds can reach,
// so a bound itself comes back, exactly.
test.each([
  [65, 1, 1],
  [65, 3, 0.2],
  [95, 0.01, 8],
])('at %d a life %d times as long takes a hazard of %d', (age, multiplier, hazard) => {
  expect(hazardForExpectancyMultiplier(age, 'male', multiplier)).toBe(hazard);
});

test('no hazard is solved without an age', () => {
  expect(() => hazardForExpectancyMultiplier(Number.NaN, 'male', 1.1)).toThrow(
    new RangeError('A hazard power is solved at a finite age; got NaN'),
  );
});
