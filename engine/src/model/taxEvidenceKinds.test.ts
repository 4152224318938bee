/*
 * Checks that evidence dates must exist in the calendar, where the year 0000 has a 29 February.
 */
import { expect, it } from 'vitest';
import { evidenceDate } from './taxEvidenceKinds.ts';

it.each([
  ['2024-02-29', true],
  ['0000-02-29', true],
  ['2023-02-29', false],
  ['2024-00-10', false],
  ['2024-2-9', false],
  ['2024-02-09T00:00', false],
])('the evidence date %s is real: %s', (text, isReal) => {
  expect(evidenceDate.safeParse(text).success).toBe(isReal);
});
