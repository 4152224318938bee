/*
 * Checks the sentences that explain why a plan file was refused. Each case replaces top-level
 * parts of a plan for Ann and sends the result as JSON through `readPlanFile`, so migration, the
 * plan's checks and `planFault` run together.
 */
import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { readPlanFile } from './openedPlanFile.ts';

const plan = createEmptyPlan();
const ann = { ...plan.household.people[0], id: 'ann', name: 'Ann', dob: '1955-03-21' };
/**
 * Returns a whole `household`, because the test merges only the top level: a partial one would
 * drop the other household fields.
 */
const people = (person: object) => ({
  household: { ...plan.household, people: [{ ...ann, ...person }] },
});
const account = { ownerPersonId: null, annualReturnPct: null, annualContribution: 0, balance: 0 };
const savings = { ...account, id: 'savings', name: 'Savings', type: 'cash' };
/**
 * Has neither name nor label, so the sentence has to find Ann through `personId` and say "Ann's
 * Social Security".
 */
const benefit = {
  type: 'socialSecurity',
  id: 'benefit',
  personId: 'ann',
  piaMonthly: 2000,
  earnings: null,
  claimAge: { years: 75, months: 0 },
};
const phase = { annualAmount: -1 };
/**
 * This annuity would be bought after Ann's planned life, so the migration removes it. The savings
 * then move to its place in the list.
 */
const annuity = {
  ...account,
  id: 'annuity',
  name: 'Annuity',
  type: 'annuity',
  ownerPersonId: 'ann',
  startAge: 90,
  monthlyAmount: 0,
  colaPct: 0,
  taxablePct: 0,
  purchase: {
    year: 2150,
    premium: 1,
    fundingAccountId: 'savings',
    taxQualification: 'nonQualified',
  },
};

// In the annuity case, the issue refers to position 0, where the file itself still has the
// annuity. The sentence names Savings only if the account is looked up in the normalized plan.
test.each([
  [
    people({ dob: '3/21/1955' }),
    "Ann's date of birth cannot be 3/21/1955. Write it like 1955-03-21.",
  ],
  [people({ dob: undefined }), "Ann's date of birth is missing."],
  [people({ name: '' }), "Person 1's name is missing."],
  [
    people({ retirementAge: 'sixty' }),
    "Ann's retirement age cannot be sixty. It must be a number.",
  ],
  [
    { accounts: [annuity, { ...savings, balance: -500 }] },
    '“Balance” in the account Savings cannot be -500. It must be at least 0.',
  ],
  [
    { accounts: [{ ...savings, type: 'taxable', costBasis: 0, qualifiedRatio: 1.1 }] },
    '“Qualified dividends” in the account Savings cannot be 110. It must be at most 100.',
  ],
  [
    { accounts: [{ ...savings, contributionSchedule: [phase] }] },
    '“Amount / year” in contribution phase 1 of the account Savings cannot be -1. It must be at least 0.',
  ],
  [{ accounts: [null] }, 'Account 1 is missing.'],
  [
    { accounts: [{ ...savings, ownerPersonId: 'eve' }] },
    'The account Savings names a person that the plan does not have.',
  ],
  [
    { incomes: [benefit] },
    "“Claim age (years)” in Ann's Social Security cannot be 75. It must be at most 70.",
  ],
  [
    { assumptions: { ...plan.assumptions, inflationPct: 1000 } },
    '“Inflation” in Assumptions cannot be 1000. It must be less than 1000.',
  ],
  [
    { household: { ...plan.household, filingStatus: 'marriedFilingJointly' } },
    'Household: “Married filing jointly” requires exactly two people.',
  ],
  [{ expenses: undefined }, '“Expenses” in the plan is missing.'],
])('%#: $1', (change, sentence) => {
  // `change` comes last, so its `household` wins over the default one. `JSON.stringify` drops
  // members that are `undefined`, which is how the cases with `undefined` leave out an entry.
  const found = readPlanFile(JSON.stringify({ ...plan, ...people({}), ...change }));
  // `toMatchObject` also compares the length of arrays, so a second fault would fail the case.
  expect(found).toMatchObject({ ok: false, faults: [{ sentence }] });
});
