import { expect, test } from 'vitest';
import { publishedBracketRatesPct } from './bracketRates.ts';

test('each rate stands once, ascending', () => {
  expect(publishedBracketRatesPct(2026)).toEqual([10, 12, 22, 24, 32, 35, 37]);
});
