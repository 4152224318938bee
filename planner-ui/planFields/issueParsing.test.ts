/*
 * Checks how an issue string of the form `path: message` turns into a label, a section and advice
 * for the user. The tests share one half-edited plan, because some labels and offsets depend on
 * what the plan holds at the path. Label cases call `labelOfPath` directly, and the others go
 * through `parseIssue`. The last test also passes the advice through `offsetAdvice`, a separate
 * step that `parseIssue` leaves to its caller.
 */
import { expect, test } from 'vitest';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { labelOfPath } from './fieldLabels.ts';
import { displayOffsetOf, offsetAdvice, parseIssue } from './issueParsing.ts';

const blank = createEmptyPlan();
const [ann] = blank.household.people;
const debt = { type: 'debt', balance: -1 };
/**
 * Carries the id of the plan's first person, so that the income finds its owner, Ann. The plan's
 * second income overrides it with an id that nobody has.
 */
const benefit = { type: 'socialSecurity', personId: ann?.id };
/** A plan in the middle of an edit. The plan's check would refuse it. */
const plan = {
  ...blank,
  household: { ...blank.household, people: [{ ...ann, name: 'Ann', dob: '1961-05-02' }] },
  accounts: [debt],
  incomes: [benefit, { ...benefit, personId: 'nobody' }],
} as unknown as Plan;

// Paths may point past the plan's lists: `accounts.3` still gets a label, though the plan has one
// account. List positions count from 0 and labels from 1, but a number that can be a year stays as
// it is, so 2027 is kept while 1899 becomes 1900. `constructor.toString` makes sure that names
// which every object inherits are not taken for known fields.
test.each([
  ['household.people.0.dob', 'Person 1: Date of birth'],
  ['household.people.1.longevity.planningAge', 'Person 2: Planning age'],
  ['household.state', 'Household: State (starting residence)'],
  ['household.stateMoves.2.fromYear', 'Move 3: Move year'],
  ['household.capitalLossCarryforward', 'Capital loss carryforward'],
  ['expenses.healthcare.ssa44.survivor', 'Healthcare: Ssa44 › Survivor'],
  ['strategies.withdrawalOrder.bracketPct', 'Withdrawal strategy: Target bracket'],
  ['assumptions.ssHaircut', 'Assumptions: Social Security haircut'],
  ['accounts.0', 'Account 1'],
  ['accounts.0.balance', 'Account 1: Balance owed'],
  ['accounts.3.hecm.openYear', 'Account 4: Line opens in'],
  ['accounts.3.sellingCostPct', 'Account 4: Selling costs'],
  [
    'assumptions.assetClassParams.intlStocks.returnPct',
    'Asset classes: International stocks › Expected return',
  ],
  ['incomes.0.earnings.3', 'Earnings year 4'],
  ['incomes.0.claimAge.years', 'Social Security (Ann): Claim age (years)'],
  ['incomes.1.piaMonthly', 'Social Security: PIA (monthly benefit at FRA)'],
  ['stateTaxFacts.rows.2027.amount', 'Rows 2027: Amount'],
  ['stateTaxFacts.rows.1899.amount', 'Row 1900: Amount'],
  ['constructor.toString', 'Constructor › To string'],
  ['(root)', 'Plan'],
])('%s is called %s', (path, label) => {
  expect(labelOfPath(path, plan)).toBe(label);
});

test('amounts are named for the year of the plan’s dollars, where there is a plan', () => {
  // The message holds a colon of its own. `splitIssue` cuts at the first `: `, so the path ends
  // before "Invalid input".
  const issue = 'careEvents.0.annualCost: Invalid input: expected number, received null';
  const example: Plan = { ...plan, origin: 'example' };
  const labelsOf = [undefined, plan, example].map((each) => parseIssue(issue, each).label);
  expect(labelsOf).toEqual([
    "Care event 1: Annual cost (today's $)",
    "Care event 1: Annual cost (today's $)",
    'Care event 1: Annual cost (2026 $)',
  ]);
});

// An array or string that is too small says "to have", not "to be", so it misses the limit pattern
// and gets its advice by how it starts. In the last row `myIra` is an account's name in camel
// case, which must not be replaced by a label.
test.each([
  ['Too small: expected number to be >=0', 'Must be at least 0'],
  ['Too small: expected number to be >-100', 'Must be more than -100'],
  ['Too big: expected number to be <=0.5', 'Must be at most 0.5'],
  ['Too big: expected number to be <1000', 'Must be less than 1000'],
  ['Too small: expected array to have >=1 items', 'Add at least one entry'],
  ['Too small: expected string to have >=1 characters', 'Enter a value'],
  ['Invalid input: expected number, received string', 'Enter a number'],
  ['Invalid input', 'Enter a valid value'],
  ['expected YYYY-MM-DD', 'Enter a valid date'],
  ['provenance.asOf must be a real calendar date (YYYY-MM-DD)', 'Enter a valid date'],
  ["premiumEndAge is required when premiumMode is 'untilAge'", 'Enter the age premiums end'],
  [
    'ownerBirthYear is required when ownerBirthMonth and startAge are given',
    '“Original owner birth year” is required when “Original owner birth month” and “Start age” are given',
  ],
  [
    'The lump-sum election is dated 2024. Add the rollover to myIra’s balance.',
    'The lump-sum election is dated 2024. Add the rollover to myIra’s balance.',
  ],
])('%s: %s', (message, advice) => {
  expect(parseIssue(`accounts.0.balance: ${message}`)).toMatchObject({
    path: 'accounts.0.balance',
    message,
    section: 'accounts',
    advice,
  });
});

test('a limit is told in the unit that the field shows', () => {
  // The ratio is stored as a share but shown as a percentage, so the limit 1 becomes 100.
  const share = parseIssue('accounts.2.qualifiedRatio: Too big: expected number to be <=1');
  expect(share.advice).toBe('Must be at most 100');

  const onset = 'incomes.0.disability.onsetAge';
  const { advice } = parseIssue(`${onset}: Too small: expected number to be >=40`, plan);
  // Ann was born in 1961 and the field shows a calendar year, so the age limit 40 becomes 1961 +
  // 40 = 2001.
  expect(offsetAdvice(advice, displayOffsetOf(onset, plan))).toBe('Must be at least 2001');
  // Advice without a limit stays the same, even if the offset is not 0.
  expect(offsetAdvice('Enter a number', 1961)).toBe('Enter a number');
  // Without an owner there is no birth year to add, so the offset is 0.
  expect(displayOffsetOf('incomes.1.disability.onsetAge', plan)).toBe(0);
});
