import { expect, test } from 'vitest';
import { ascending, histogramFor } from '#engine/montecarlo/distribution.ts';
import { histogramBars } from './histogramBars.ts';

const barsOf = (endings: readonly number[], bins: number) =>
  histogramBars(histogramFor(ascending(endings, Number), bins));

test('draws a bar for each bin, and one for paths that all end alike', () => {
  expect(barsOf([0, 10_000, 90_000, 100_000], 2)).toEqual([
    { label: '$25k', count: 2 },
    { label: '$75k', count: 2 },
  ]);
  expect(barsOf([0, 0, 0], 30)).toEqual([{ label: '$0', count: 3 }]);
  expect(barsOf([0, 8000], 1)).toEqual([{ label: '$4,000', count: 2 }]);
});
