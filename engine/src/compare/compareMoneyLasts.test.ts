import { expect, test } from 'vitest';
import { compareMoneyLasts } from './compareMoneyLasts.ts';

const until = (depletionYear: number | null) => ({ startYear: 2026, endYear: 2060, depletionYear });

test.each([
  [2040, null, 21, 'atLeast'],
  [null, 2040, -21, 'atMost'],
  [2040, 2045, 5, null],
  [null, null, null, 'bothFull'],
])('from %s to %s are %s years, %s', (baseline, proposal, delta, bound) => {
  expect(compareMoneyLasts(until(baseline), until(proposal))).toMatchObject({ delta, bound });
});
