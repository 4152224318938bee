/*
 * Checks how example plans are put together: which baseline values an example replaces, for which
 * years the premium credit is prepared, and what a refused plan reports. The tests of the credit
 * share `creditYears`, which puts people and healthcare into a blank plan and returns the years
 * that parsing leaves in it.
 */
import { expect, test } from 'vitest';
import {
  buildExamplePlan,
  createExamplePlan,
  EXAMPLE_BASELINE_ASSUMPTIONS,
  parseExamplePlan,
} from './createExamplePlan.ts';

const blankPlan = () => createExamplePlan({ exampleId: 'test', name: 'Test' });

test('replaces what is given whole, and lends the baseline to no plan', () => {
  // Copied before any plan is made. Comparing the baseline with itself at the end would prove
  // nothing.
  const baseline = structuredClone(EXAMPLE_BASELINE_ASSUMPTIONS);
  const ssCola = { mode: 'fixed', annualPct: 2 } as const;
  const { assumptions } = createExamplePlan({
    exampleId: 'test',
    name: 'Test',
    assumptions: { ssCola },
  });
  expect(assumptions).toEqual({ ...baseline, ssCola });
  // The first line swaps a member of one plan, and the second changes the nested object of another
  // in place. A shallow copy of the baseline would pass the first but not the second.
  blankPlan().assumptions.ssCola = ssCola;
  Object.assign(blankPlan().assumptions.ssCola, ssCola);
  expect(EXAMPLE_BASELINE_ASSUMPTIONS).toEqual(baseline);
});

// A year counts if somebody is still under 65 in part of it. Born on 1964-01-01, a person turns 65
// in January 2029, so 2028 is the last year. Born on 1964-02-28, the same person still has January
// 2029 to cover. Of the couple, both have 2027 as their last year. With a planning age of 62, only
// 2026 remains.
test.each([
  ['born in January', [['1964-01-01', 92]], [2026, 2027, 2028]],
  ['born in February', [['1964-02-28', 92]], [2026, 2027, 2028, 2029]],
  [
    'a couple',
    [
      ['1962-04-15', 92],
      ['1963-01-02', 95],
    ],
    [2026, 2027],
  ],
  ['dead before 65', [['1964-01-01', 62]], [2026]],
  ['on Medicare', [['1953-01-01', 92]], []],
] as const)('prices the premium credit until Medicare: %s', (_, people, years) => {
  expect(creditYears(people.map(([dob, planningAge]) => ({ dob, planningAge })))).toEqual(years);
});

// Undefined means that no list was added, while the empty list is the plan's own and must not be
// filled.
test.each([
  ['the credit is off', { applyAcaCredit: false }, undefined],
  ['there is no premium', { pre65MonthlyPremiumPerPerson: 0 }, undefined],
  ['the plan has a list of its own', { acaYears: [] }, []],
])('adds no premium credit where %s', (_, healthcare, years) => {
  expect(creditYears([{ dob: '1964-01-01', planningAge: 92 }], healthcare)).toEqual(years);
});

test('says which example the plan schema refuses, and why', () => {
  const { household, accounts, expenses } = blankPlan();
  // The empty name is what the schema refuses. The label differs from the id, so the message shows
  // which of the two it uses.
  const options = { exampleId: 'test', failureLabel: 'test household', name: '' };
  expect(() => buildExamplePlan({ ...options, household, accounts, expenses })).toThrow(
    /^test household invalid: name: /,
  );
});

function creditYears(
  people: readonly { readonly dob: string; readonly planningAge: number }[],
  healthcare = {},
) {
  const plan = blankPlan();
  plan.household.people = people.map(({ dob, planningAge }, index) => ({
    id: `p${index}`,
    name: `Person ${index}`,
    dob,
    sex: 'average',
    retirementAge: 62,
    longevity: { planningAge, source: 'manual' },
  }));
  if (people.length > 1) plan.household.filingStatus = 'marriedFilingJointly';
  plan.expenses.healthcare = {
    pre65MonthlyPremiumPerPerson: 500,
    applyAcaCredit: true,
    medicareExtrasMonthlyPerPerson: 0,
    ...healthcare,
  };
  const parse = parseExamplePlan(plan);
  // Throws so that a refused plan is not mistaken for one without a credit, which gives undefined.
  if (!parse.ok) throw new Error(parse.issues.join('; '));
  return parse.plan.expenses.healthcare.acaYears?.map(({ year }) => year);
}
