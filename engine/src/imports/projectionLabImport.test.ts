import { expect, test } from 'vitest';
import { MAX_PROJECTIONLAB_RECORDS } from './importLimits.ts';
import { mapProjectionLabExport } from './projectionLabImport.ts';

function read(exported: object) {
  const answer = mapProjectionLabExport(JSON.stringify(exported));
  if (!answer.ok) throw new Error(answer.message);
  return answer;
}

const withFinances = (currentFinances: object, others: object = {}) => ({
  currentFinances: { accounts: [], ...currentFinances },
  ...others,
});

const path = (text: string) => ({ kind: 'jsonPath', path: text });

test('a household comes over with its people, accounts, incomes and spending', () => {
  const { plan, review } = read({
    user: { birthYear: 1971 },
    plans: [
      'no plan',
      {
        milestones: [
          { name: 'Sabbatical', age: 50 },
          { name: 'Retirement', age: 62.5 },
        ],
      },
    ],
    currentFinances: {
      accounts: [
        null,
        { name: ' Joint ', type: 'Taxable', balance: '$90,000', value: 1, costBasis: 60000 },
        { name: 'My Roth IRA', type: 'Asset', value: 40000 },
        { name: 'Coins', type: 'crypto', balance: 1234.5 },
        { name: 'No amount', type: 'cash' },
      ],
      incomes: [
        { name: 'Acme', type: 'Salary', annualAmount: 120000.5 },
        { name: 'Consulting work', amount: 5000 },
        { name: 'Massage practice', amount: 9000 },
        { name: 'SSA', amount: 30000 },
        { name: 'Unknown' },
      ],
      expenses: [{ name: 'Rent', annual: 24000 }, { amount: 6000 }, { name: 'Unread' }],
    },
  });
  expect(plan.household.people[0]).toMatchObject({ dob: '1971-07-01', retirementAge: 62.5 });
  expect(plan.accounts).toMatchObject([
    { name: 'Joint', type: 'taxable', balance: 90000, costBasis: 60000, ownerPersonId: null },
    { name: 'My Roth IRA', type: 'roth', kind: 'ira', balance: 40000 },
  ]);
  expect(plan.incomes).toMatchObject([
    { type: 'wages', annualGross: 120000.5 },
    { type: 'wages', annualGross: 5000 },
    { type: 'recurring', label: 'Massage practice', annualAmount: 9000 },
  ]);
  expect(plan.expenses.baseAnnual).toBe(30000);
  expect(
    review.map(({ status, source, confidence, target }) => [status, source, confidence, target]),
  ).toEqual([
    ['defaulted', 'Birth year 1971', 'assumed', 'household.people[0].dob'],
    ['defaulted', 'Filing status & state', 'assumed', undefined],
    ['mapped', 'Milestone "Retirement"', 'exact', 'household.people[0].retirementAge'],
    ['mapped', 'Joint (Taxable)', 'exact', 'accounts[0]'],
    ['mapped', 'My Roth IRA (Asset)', 'assumed', 'accounts[1]'],
    ['unmapped', 'Coins (crypto, $1,235)', 'unmapped', undefined],
    ['skipped', 'No amount', 'unmapped', undefined],
    ['mapped', 'Acme', 'exact', 'incomes[0]'],
    ['mapped', 'Consulting work', 'assumed', 'incomes[1]'],
    ['defaulted', 'Massage practice', 'assumed', 'incomes[2]'],
    ['unmapped', 'SSA', 'unmapped', undefined],
    ['skipped', 'Unknown', 'unmapped', undefined],
    ['defaulted', 'Rent', 'derived', 'expenses.baseAnnual'],
    ['unmapped', 'Strategies, assumptions & scenarios', 'unmapped', undefined],
  ]);
  expect(review[2]?.locator).toEqual(path('plans[1].milestones[1].age'));
  expect(review[3]?.locator).toEqual({
    kind: 'derived',
    from: [
      path('currentFinances.accounts[1].balance'),
      path('currentFinances.accounts[1].costBasis'),
    ],
    note: 'balance + costBasis',
  });
  expect(review[4]?.locator).toEqual(path('currentFinances.accounts[2].value'));
});

test.each([
  [{ interestRate: 0.065, payment: 900 }, 6.5, ['interestPct'], 'balance + payment'],
  [{ interestRate: 6.5, monthlyPayment: 900 }, 6.5, [], 'balance + monthlyPayment + interestRate'],
  [{ interestRate: 0 }, 0, ['monthlyPayment'], 'balance + interestRate'],
  [{ interestRate: '6.5' }, 5, ['interestPct', 'monthlyPayment'], undefined],
])('the terms of a debt with %j', (terms, interestPct, assumed, note) => {
  const { plan, review } = read(
    withFinances({ accounts: [{ name: 'Car loan', balance: 9000, ...terms }] }),
  );
  expect(plan.accounts[0]).toMatchObject({ type: 'debt', interestPct });
  const lines = review.filter(({ target }) => target?.startsWith('accounts[0]'));
  expect(lines.map(({ target }) => target)).toEqual([
    ...assumed.map((field) => `accounts[0].${field}`),
    'accounts[0]',
  ]);
  const locator = lines.at(-1)?.locator;
  expect(locator?.kind === 'derived' ? locator.note : undefined).toBe(note);
});

test('an export without anything else leaves an empty plan, and says so', () => {
  const { plan, review } = read(withFinances({}, { profile: { birthYear: 1900 } }));
  expect(plan.household.people[0]?.dob).toBe('1970-01-01');
  expect(review.map(({ source }) => source)).toEqual([
    'Date of birth',
    'Filing status & state',
    'Spending',
    'Strategies, assumptions & scenarios',
  ]);
});

const expenses = Array.from({ length: MAX_PROJECTIONLAB_RECORDS - 1 }, () => 0);

test.each([
  ['no JSON', 'Account,Balance', /^This file is not valid JSON/],
  ['another document', '{"currentFinances":{}}', /^This file does not match a ProjectionLab data/],
  ['a list', '[{"currentFinances":{"accounts":[]}}]', /^This file does not match/],
  [
    'one milestone too many',
    JSON.stringify(withFinances({ expenses }, { plans: [{ milestones: [0] }] })),
    /contains more than 20,000 records/,
  ],
])('%s is refused', (_, json, message) => {
  expect(mapProjectionLabExport(json)).toEqual({
    ok: false,
    message: expect.stringMatching(message),
  });
});

test('the greatest number of records is read', () => {
  expect(read(withFinances({ expenses }, { plans: [{}] })).ok).toBe(true);
});
