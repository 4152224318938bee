/*
 * Checks the wording of durations in each unit, and that a negative one becomes a dash.
 */
import { expect, test } from 'vitest';
import { formatDurationMs } from './fleetScanTexts.ts';

test.each([
  [-1, '—'],
  [640, '640 ms'],
  [1_000, '~1.0 s'],
  [4_200, '~4.2 s'],
  [37_000, '~37 s'],
  [120_000, '~2.0 min'],
  [5_400_000, '~1.5 h'],
])('%i milliseconds are %s', (ms, text) => {
  expect(formatDurationMs(ms)).toBe(text);
});
