/*
 * Checks that vesting counts by calendar year: a date in March 2028 frees the shares for all of
 * 2028, not for 2027.
 */
import { expect, test } from 'vitest';
import { isEquityCompVested } from './spendableInYear.ts';

test.each([
  ['final', null, 2026, true],
  ['cliff', null, 2026, false],
  ['cliff', '2028-03-15', 2027, false],
  ['cliff', '2028-03-15', 2028, true],
] as const)(
  'shares that vest at a %s on %s can be spent in %d: %s',
  (vestingMode, vestDate, year, vested) => {
    expect(isEquityCompVested({ vestingMode, vestDate }, year)).toBe(vested);
  },
);
