import { expect, test } from 'vitest';
import {
  capitalLossCarryforwardHighlight,
  hasCapitalLossCarryforward,
} from './capitalLossCarryforward.ts';

const year = (offset: number, used: number, remaining: number) => ({
  year: 2030 + offset,
  capitalLossUsedAgainstGains: 0,
  capitalLossUsedAgainstOrdinary: used,
  capitalLossCarryforwardRemaining: remaining,
});

test.each([
  ['no losses at all', 0, [year(0, 0, 0), year(1, 0, 0.4)], false, null],
  ['losses made on the way', 0, [year(0, 0, 0), year(1, 0, 900)], true, 2031],
  ['old losses, used later', 5000, [year(0, 0.2, 0.2), year(1, 3000, 0)], true, 2031],
  ['a few cents that are never used', 0.3, [year(0, 0, 0.3), year(1, 0, 0.3)], true, 2030],
])('%s', (_, opening, years, hasLosses, highlight) => {
  expect(hasCapitalLossCarryforward(opening, years)).toBe(hasLosses);
  expect(capitalLossCarryforwardHighlight(opening, years)?.year ?? null).toBe(highlight);
});
