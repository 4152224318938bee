/*
 * Checks how replayed history goes on when a path outlasts it, both forwards and backwards.
 */
import { expect, test } from 'vitest';
import { createRng } from '../foundation/rng.ts';
import { createHistoricalModel, createReversedHistoryModel } from './historicalModels.ts';
import { HISTORICAL_YEARS } from './historicalYears.ts';

const inflation = HISTORICAL_YEARS.map((year) => year.inflationPct);
const length = inflation.length;

test('after the last year history goes on with the first', () => {
  const model = createHistoricalModel({ type: 'historical', mode: 'sequence' });
  const replayed = model.generatePath(createRng(3), 2 * length).inflationPct;
  // The seed picks the starting year. Twice the length leaves room for one full run wherever the
  // first year turns up.
  const start = replayed.indexOf(inflation[0] ?? 0);
  expect(replayed.slice(start, start + length)).toEqual(inflation);
});

test('a window as long as history plays all of it backwards, again and again', () => {
  const model = createReversedHistoryModel({ type: 'reversed-history', windowLengthYears: length });
  const replayed = model.generatePath(createRng(3), 2 * length).inflationPct;
  // A window this long has only one possible position, so the seed has no say in the order.
  expect(replayed).toEqual([...inflation.toReversed(), ...inflation.toReversed()]);
});
