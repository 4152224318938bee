import { expect, test } from 'vitest';
import { moneyLasts } from './moneyLasts.ts';

const until = (depletionYear: number | null) => ({ startYear: 2026, endYear: 2060, depletionYear });

test.each([
  [2030, 2029, 31],
  [2026, 2025, 35],
  [null, 2060, 0],
])('money that is gone in %s was enough until %d, %d years too short', (year, last, short) => {
  expect(moneyLasts(until(year))).toEqual({
    depletionYear: year,
    lastFundedYear: last,
    endYear: 2060,
    yearsShortOfPlanEnd: short,
  });
});

test('years that no projection has are refused', () => {
  expect(() => moneyLasts(until(2061))).toThrow(
    "Depletion year 2061 is not one of the projection's years 2026 to 2060",
  );
  expect(() => moneyLasts({ ...until(null), startYear: 2026.5 })).toThrow(
    "A projection's start and end years must be whole years; got 2026.5 and 2060",
  );
});
