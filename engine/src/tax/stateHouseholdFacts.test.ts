/*
 * Checks when `householdFactsForYear` returns nothing, which stored facts it passes on or
 * translates, and when the number of people aged 65 stays unknown.
 */
import { expect, test } from 'vitest';
import { householdFactsForYear } from './stateHouseholdFacts.ts';
import { coupleWithStateFacts, person } from './testing/coupleWithStateFacts.ts';

test('a year without a stored row has no facts of its own', () => {
  const plan = coupleWithStateFacts({ householdYearFacts: [{ year: 2024 }] });
  expect(householdFactsForYear(plan, 2025)).toBeUndefined();
  expect(householdFactsForYear(plan, 2024)).toStrictEqual({ age65EligibleCount: 1 });
});

test('stored facts pass as they are, except the election of the Utah credit', () => {
  const stored = {
    age65EligibleCount: 0,
    exemptionDependentCount: 0,
    claimedAsDependent: false,
    stateFilingStatus: 'headOfHousehold',
  } as const;
  const plan = coupleWithStateFacts({
    householdYearFacts: [
      { ...stored, year: 2030, utahCreditElection: 'military' },
      { ...stored, year: 2031, utahCreditElection: 'larger' },
    ],
  });
  // The stored count of 0 must survive: zero is a known count and is not derived anew.
  expect(householdFactsForYear(plan, 2030)).toStrictEqual({
    ...stored,
    utahCreditElection: 'socialSecurityAndMilitary',
  });
  expect(householdFactsForYear(plan, 2031)?.utahCreditElection).toBe('auto');
});

// Ann turns 65 on the last day of 2024, so the 0 for Ben alone shows that she is not counted. Born
// a day later, he is still 64. `cat` is not in the household, and 1959 had no February 29.
test.each([
  ['of the claimants only', ['ben'], '1960-01-01', 0],
  ['unknown with a claimant from outside', ['ann', 'cat'], '1960-01-01', undefined],
  ['unknown with a birth on no day', ['ann', 'ben'], '1959-02-29', undefined],
])('the count of people aged 65 is %s', (_, claimantPersonIds, bensBirth, count) => {
  const people = [person('ann', '1959-12-31'), person('ben', bensBirth)];
  const plan = coupleWithStateFacts({}, { people });
  expect(householdFactsForYear(plan, 2024, { claimantPersonIds })?.age65EligibleCount).toBe(count);
});
