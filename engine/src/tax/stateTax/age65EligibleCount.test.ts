/*
 * Checks that a 65th birthday on December 31 counts, one unreadable date makes the count unknown,
 * and a stated count wins.
 */
import { expect, test } from 'vitest';
import { derivedAge65EligibleCount } from './age65EligibleCount.ts';

test.each([
  [{ claimantDatesOfBirth: ['1961-12-31', '1962-01-01'] }, 1],
  [{ claimantDatesOfBirth: ['1961-12-31', 'unknown'] }, undefined],
  [{ claimantDatesOfBirth: ['1961-12-31'], age65EligibleCount: 2 }, 2],
  [{}, undefined],
])('filers of 65 at the end of 2026: %o', (facts, count) => {
  expect(derivedAge65EligibleCount(facts, 2026)).toBe(count);
});
