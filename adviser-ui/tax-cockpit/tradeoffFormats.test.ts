/*
 * Checks how figures are written for each unit, as a plan's own value and as a difference, and how
 * plain numbers are rounded.
 */
import { expect, test } from 'vitest';
import { formatScalar, formatTradeoffMetricValue, type MetricUnit } from './tradeoffFormats.ts';

// Years and counts lose their fraction without rounding, so 2.7 gives 2 and -0.4 gives 0 without a
// sign.
test.each<[unit: MetricUnit, value: number | null, side: string, delta: string]>([
  ['currency', null, '—', '—'],
  ['currency', -1234.4, '−$1,234', '−$1,234'],
  ['percent', 0.853, '85.3%', '85.3%'],
  ['percent', -0.05, '-5%', '-5%'],
  ['percent', 1, '100%', '100%'],
  ['year', 2047, '2047', '+2047'],
  ['year', 2.7, '2', '+2'],
  ['year', -2.7, '-2', '−2'],
  ['year', -0.4, '0', '0'],
  ['count', 3, '3', '3'],
  ['count', -2, '-2', '-2'],
])('writes a figure in %s: %s', (unit, value, side, delta) => {
  expect(formatTradeoffMetricValue(value, unit)).toBe(side);
  expect(formatTradeoffMetricValue(value, unit, 'delta')).toBe(delta);
});

test.each([
  [null, '—'],
  [2.71, '2.71'],
  [12.345, '12.35'],
  [1200, '1,200'],
])('writes the plain number %s', (value, text) => {
  expect(formatScalar(value)).toBe(text);
});
