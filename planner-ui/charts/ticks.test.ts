/*
 * Checks which ticks the axes get for a range of years or amounts, with amounts compared as their
 * finished labels.
 */
import { expect, test } from 'vitest';
import { amountTick, amountTicks, yearTicks } from './ticks.ts';

// From 2026 to 2100 the step is 10, since 74 is less than 8 times 10. The tick 2030 is left out,
// being only 4 years after the first.
test.each([
  [
    [2026, 2059],
    [2026, 2030, 2035, 2040, 2045, 2050, 2055],
  ],
  [
    [2029, 2059],
    [2029, 2035, 2040, 2045, 2050, 2055],
  ],
  [
    [2026, 2030],
    [2026, 2027, 2028, 2029, 2030],
  ],
  [[2026, 2026], [2026]],
  [
    [2026, 2100],
    [2026, 2040, 2050, 2060, 2070, 2080, 2090, 2100],
  ],
] as const)('years of %o', ([first, last], ticks) => {
  expect(yearTicks(first, last)).toEqual(ticks);
});

test.each([
  [[2_390_000], ['$0', '$500k', '$1M', '$1.5M', '$2M', '$2.5M']],
  [[225_198], ['$0', '$50k', '$100k', '$150k', '$200k', '$250k']],
  [[9_230_000], ['$0', '$2M', '$4M', '$6M', '$8M', '$10M']],
  [
    [40, -30],
    ['−$40', '−$20', '$0', '$20', '$40'],
  ],
  [[0], ['$0']],
  [[Number.NaN], ['$0']],
] as const)('amounts up to %o', ([highest, lowest], ticks) => {
  expect(amountTicks(highest, lowest).map(amountTick)).toEqual(ticks);
});
