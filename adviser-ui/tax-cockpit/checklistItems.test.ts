import { expect, test } from 'vitest';
import { asUsdCents } from '#engine/model/fieldKinds.ts';
import { withRangeEnd } from './checklistItems.ts';

const cents = (amount: number | null) => (amount === null ? null : asUsdCents(amount));
const range = (min: number, max: number) => ({
  minCents: asUsdCents(min),
  maxCents: asUsdCents(max),
});

test.each([
  ['the first end sets both', null, 'minCents', 500, range(500, 500)],
  ['the other end stays', range(100, 900), 'maxCents', 500, range(100, 500)],
  ['an emptied end is nothing', range(100, 500), 'minCents', null, range(0, 500)],
  ['the last end takes the range with it', range(100, 0), 'minCents', null, null],
  ['there is nothing to empty', null, 'maxCents', null, null],
] as const)('a planned range: %s', (_, before, end, entered, after) => {
  expect(withRangeEnd(before, end, cents(entered))).toEqual(after);
});
