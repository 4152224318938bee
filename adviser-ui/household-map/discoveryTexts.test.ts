/*
 * Checks how dates and sources are worded. The expected days are in US English, so they depend on
 * the locale of the test run.
 */
import { expect, test } from 'vitest';
import { formatAsOf, provenanceText } from './discoveryTexts.ts';

// The second row is an instant late in the UTC day and must not move to another day.
test.each([
  ['2026-01-05', 'Jan 5, 2026'],
  ['2026-01-05T23:59:59.000Z', 'Jan 5, 2026'],
  ['January 2026', 'January 2026'],
  ['', null],
  [null, null],
])('%o is written as %o', (iso, written) => {
  expect(formatAsOf(iso)).toBe(written);
});

test('says where something is known from as far as that was noted', () => {
  expect(provenanceText('Statement', '2026-01-05')).toBe('Statement, as of Jan 5, 2026');
  expect(provenanceText('', '2026-01-05')).toBe('as of Jan 5, 2026');
  expect(provenanceText('', null)).toBeNull();
});
