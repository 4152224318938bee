/*
 * Passes a plan with changed incomes to `issuesOf` and compares the whole list, so that a missing,
 * an extra or a misplaced issue fails.
 */
import { expect, it } from 'vitest';
import { issuesOf } from '../testing/changedPlan.ts';

const wages = { type: 'wages', annualGross: 1, endAge: null };
const socialSecurity = {
  type: 'socialSecurity',
  piaMonthly: 1,
  earnings: null,
  claimAge: { years: 67, months: 0 },
};
const rent = {
  type: 'recurring',
  label: 'Rent',
  annualAmount: 1,
  inflationAdjusted: true,
  taxTreatment: 'ordinary',
};

it('wants earners of the household, and recurring incomes that do not end before they start', () => {
  // The letters become the rows 0 to 5. `d` passes because it starts and ends in 2030, and `f`
  // because nothing is compared without a start year.
  const incomes = {
    a: { ...wages, personId: 'ann' },
    b: { ...wages, personId: 'eve' },
    c: { ...socialSecurity, personId: 'eve' },
    d: { ...rent, startYear: 2030, endYear: 2030 },
    e: { ...rent, startYear: 2030, endYear: 2029 },
    f: { ...rent, startYear: null, endYear: 1990 },
  };
  expect(issuesOf({ incomes })).toEqual([
    'incomes.1.personId: unknown person id "eve"',
    'incomes.2.personId: unknown person id "eve"',
    'incomes.4.endYear: a recurring income must end in or after the year it starts',
  ]);
});
