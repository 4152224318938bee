import { expect, test } from 'vitest';
import { formatYearList, formatYearRuns, joinNatural } from './yearLists.ts';

test('joins years in a row, or names each', () => {
  const years = [2031, 2030, 2032, 2030, 2035, 2036, 2040];
  expect(formatYearRuns(years)).toBe('2030 to 2032, 2035, 2036, and 2040');
  expect(formatYearRuns([2031, 2030])).toBe('2030 and 2031');
  expect(formatYearList([2030, 2031, 2032])).toBe('2030, 2031, and 2032');
  expect([joinNatural([]), joinNatural(['Ann'])]).toEqual(['', 'Ann']);
});
