import { expect, test } from 'vitest';
import { boundsForPath, checkRange, notKeptNote, shiftBounds } from './fieldBounds.ts';

test.each([
  ['household.people.1.longevity.planningAge', { min: 60, max: 120 }],
  ['accounts.0.allocation.stages.2027.fromYear', { min: 1900, max: 2200 }],
  // The limits for a pension. An annuity may start at 40 to 95.
  ['accounts.0.startAge', { min: 40, max: 80 }],
  ['assumptions.safeWithdrawalRatePct', { exclusiveMin: 0, exclusiveMax: 1000 }],
  ['insurance.3.benefitPeriodYears', { exclusiveMin: 0 }],
  ['expenses.spendingPolicy.abw.tiltPct', { min: -5, max: 5 }],
  ['assumptions.historicalAnnualMagiByYear.2024', { min: 0 }],
  // The plan stores a ratio from 0 to 1, but the field shows a percentage.
  ['accounts.12.qualifiedRatio', { min: 0, max: 100 }],
  ['household.people.0.name', null],
  ['constructor', null],
  ['', null],
  [undefined, null],
])('the limits of %s', (path, bounds) => {
  expect(boundsForPath(path)).toEqual(bounds);
});

test.each([
  [130, { min: 60, max: 120 }, 'at most 120', 'is above the highest allowed, 120'],
  [59, { min: 60, max: 120 }, 'at least 60', 'is below the lowest allowed, 60'],
  [0, { exclusiveMin: 0 }, 'more than 0', 'must be more than 0'],
  [1000, { exclusiveMin: -100, exclusiveMax: 1000 }, 'less than 1000', 'must be less than 1000'],
])('%d is refused and not kept: %j', (value, bounds, rule, reason) => {
  const { side, message } = checkRange(value, bounds);
  expect(message).toBe(`Must be ${rule}`);
  expect(notKeptNote(String(value), side, bounds)).toBe(`Not kept: ${value} ${reason}`);
});

test('a value at its limit passes, and one without limits', () => {
  const passed = { side: null, message: null };
  expect(checkRange(120, { min: 60, max: 120 })).toEqual(passed);
  expect(checkRange(-1e9, null)).toEqual(passed);
});

test('an age that is shown as a calendar year has its limits as years', () => {
  const bounds = boundsForPath('incomes.0.disability.onsetAge');
  expect(shiftBounds(bounds, 1961)).toEqual({ min: 2001, max: 2036 });
  expect(shiftBounds(null, 1961)).toBeNull();
});
