import { expect, test } from 'vitest';
import { moneyLasts } from '#engine/projection/moneyLasts.ts';
import { moneyLastsValue } from './moneyLastsValue.ts';

test.each([
  { depletionYear: null, words: 'full plan' },
  { depletionYear: 2055, words: 'to 2054' },
  { depletionYear: 2027, words: 'to 2026' },
  { depletionYear: 2026, words: 'short from 2026' },
])('reads "$words" where the money runs short in $depletionYear', ({ depletionYear, words }) => {
  const lasts = moneyLasts({ startYear: 2026, endYear: 2061, depletionYear });
  expect(moneyLastsValue(lasts, 2026)).toBe(words);
});
