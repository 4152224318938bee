/*
 * Checks the graph from the outside: each test changes a sample plan, builds the graph and
 * compares nodes, edges or totals. Two tables of cases cover where accounts pass to and which
 * facts they lack, and share `withAccount` to change one account by its id. The other tests cover
 * joint ownership, flows of money, the source of heirs, Social Security and clashing ids. Expected
 * lists are compared in order, so the order of nodes, edges and facts is part of what is tested.
 */
import { expect, test } from 'vitest';
import type { Account, IncomeStream, Plan } from '#engine/model/plan.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { buildHouseholdGraph, enteredTotalsOfNodes } from './householdGraph.ts';
import { encodeIdComponent } from './nodeIds.ts';

test('each item has its place, its owners and its figure', () => {
  const plan = samplePlan();
  const graph = buildHouseholdGraph(plan);
  // Nodes follow the order of the plan, with the heirs at the end because they are derived from
  // the links of all items.
  expect(graph.nodes.map(({ id }) => id)).toEqual([
    'person:ann',
    'person:ben',
    ...plan.accounts.map(({ id }) => `acct:${id}`),
    'estate:spouse',
  ]);
  expect(graph.nodes.find(({ id }) => id === 'acct:savings')).toEqual({
    id: 'acct:savings',
    kind: 'account',
    subtype: 'cash',
    label: 'Savings',
    amount: 100_000,
    amountKind: 'balance',
    personIds: ['ann', 'ben'],
    source: 'accounts[0]',
    editSurface: 'accounts',
    completeness: {
      state: 'partial',
      missing: ['No estate destination set. The legacy default applies'],
    },
    notes: [],
  });
  // The savings have no owner, so both people own them and both edges are joint. They come first
  // because the edges follow the order of the items and the people have no links before them.
  expect(graph.edges.slice(0, 2)).toEqual([
    {
      id: 'owns:person:ann->acct:savings',
      kind: 'owns',
      from: 'person:ann',
      to: 'acct:savings',
      joint: true,
    },
    {
      id: 'owns:person:ben->acct:savings',
      kind: 'owns',
      from: 'person:ben',
      to: 'acct:savings',
      joint: true,
    },
  ]);
  // 600,000 and 400,000 make the assets, and 90,000 of debt leaves 910,000.
  expect(graph.totals).toEqual({
    investable: 600_000,
    property: 400_000,
    assets: 1_000_000,
    liabilities: 90_000,
    netWorth: 910_000,
  });
  // The pension is among the given nodes but adds nothing, so the home's 400,000 is the whole sum.
  expect(enteredTotalsOfNodes(graph, new Set(['acct:home', 'acct:pension']))).toMatchObject({
    assets: 400_000,
    netWorth: 400_000,
  });
});

// Each row holds an account's id, the change to it, the heirs expected in the order of the edges,
// and optionally that the plan has one person. The rows with `alone` show that a spouse who is not
// in the plan gets no line.
test.each<[string, Partial<Account>, string[], { alone?: boolean }?]>([
  ['hsa', { beneficiary: 'nonSpouse' }, ['heir']],
  ['savings', { estateBeneficiary: { destination: 'spouse' } }, ['spouse']],
  ['savings', { estateBeneficiary: { destination: 'spouse' } }, [], { alone: true }],
  [
    'savings',
    { estateBeneficiary: { destination: 'charity', charityPct: 100 } },
    ['charity (100%)'],
  ],
  [
    'savings',
    { estateBeneficiary: { destination: 'charity', charityPct: 12.5 } },
    ['charity (12.5%)', 'heir (remainder)'],
  ],
  [
    'savings',
    { estateBeneficiary: { destination: 'charity' } },
    ['charity (0%)', 'heir (remainder)'],
  ],
  [
    'ira',
    { estateBeneficiary: { destination: 'nonSpouse' }, spouseSoleBeneficiary: true },
    ['heir', 'spouse (sole beneficiary)'],
  ],
  [
    'ira',
    { estateBeneficiary: { destination: 'spouse' }, spouseSoleBeneficiary: true },
    ['spouse (sole beneficiary)'],
  ],
  ['ira', { spouseSoleBeneficiary: true }, ['spouse (sole beneficiary)']],
  ['ira', { spouseSoleBeneficiary: true }, [], { alone: true }],
  ['pension', { survivorPct: 50 }, ['spouse (50%)']],
  ['pension', { survivorPct: 50 }, [], { alone: true }],
  ['annuity', { payoutForm: { kind: 'jointSurvivor', survivorPct: 75 } }, ['spouse (75%)']],
])('%s with %o passes to %o', (id, change, expected, { alone = false } = {}) => {
  const plan = withAccount(id, change);
  // Shortening the array keeps the first person and drops the rest.
  if (alone) plan.household.people.length = 1;
  const { edges } = buildHouseholdGraph(plan);
  // Owners and transfers of money also give edges at an account, so both ends are checked to keep
  // just those that lead to an heir.
  const passing = edges.filter(({ from, to }) => from === `acct:${id}` && to.startsWith('estate:'));
  expect(
    passing.map(({ to, label }) => to.replace('estate:', '') + (label ? ` (${label})` : '')),
  ).toEqual(expected);
});

// The rows look like those above, but the third member lists facts. An empty list expects the
// state `complete`. A pension with 0% is a gap for two people but not for one, while 50% is a
// contradiction for one. A cost basis of 0 is an answer and not a gap.
test.each<[string, Partial<Account>, string[], { alone?: boolean }?]>([
  ['hsa', { beneficiary: 'nonSpouse' }, []],
  ['home', { plannedSaleYear: 2030 }, ['Planned sale has no cost basis or net-proceeds estimate']],
  ['home', { plannedSaleYear: 2030, costBasis: 0 }, []],
  ['pension', { survivorPct: 0 }, ['No survivor continuation recorded (0%)']],
  ['pension', { survivorPct: 0 }, [], { alone: true }],
  [
    'pension',
    { survivorPct: 50 },
    ['Survivor continuation recorded (50%) but the plan has no second person'],
    { alone: true },
  ],
  ['annuity', {}, ['Life-only payout, no survivor continuation']],
  ['annuity', { payoutForm: { kind: 'periodCertain', certainYears: 10 } }, []],
  [
    'ira',
    { estateBeneficiary: { destination: 'spouse' }, spouseSoleBeneficiary: true },
    [
      'Estate destination is the surviving spouse, but the plan has no second person',
      'Marked spouse-as-sole-beneficiary, but the plan has no second person',
    ],
    { alone: true },
  ],
])('%s with %o lacks %o', (id, change, missing, { alone = false } = {}) => {
  const plan = withAccount(id, change);
  if (alone) plan.household.people.length = 1;
  const node = buildHouseholdGraph(plan).nodes.find((shown) => shown.id === `acct:${id}`);
  expect(node?.completeness).toEqual({
    state: missing.length === 0 ? 'complete' : 'partial',
    missing,
  });
});

// The rent names no person. It must give one edge here, and neither it nor the accounts without an
// owner may be marked as joint.
test('one person alone owns and receives, and nothing is joint', () => {
  const plan = samplePlan();
  plan.household.people.length = 1;
  plan.incomes = [{ ...RENT }];
  const { edges } = buildHouseholdGraph(plan);
  expect(edges.filter(({ to }) => to === 'inc:rent')).toHaveLength(1);
  expect(edges.filter(({ joint }) => joint)).toEqual([]);
});

test('money that pays for something leads there', () => {
  const plan = withAccount('pension', {
    lumpSumElection: { rolloverAccountId: 'ira' },
    lumpSumOffer: { amount: 1, electionYear: 2030 },
  });
  // The ladder is bought from an account that the plan does not contain. The edge is still
  // expected, with an end that has no node.
  plan.incomeFloor = {
    ladders: [
      {
        id: 'bridge',
        name: 'Bridge',
        purpose: 'bridge',
        startYear: 2030,
        endYear: 2035,
        annualRealAmount: 20_000,
        purchase: { year: 2029, fundingAccountId: 'gone' },
      },
    ],
  };
  const funds = buildHouseholdGraph(plan).edges.filter(({ kind }) => kind === 'funds');
  expect(funds.map(({ id, label }) => [id, label])).toEqual([
    ['funds:acct:pension->acct:ira', 'lump sum 2030'],
    ['funds:acct:gone->ladder:bridge', '2029'],
  ]);
});

// The pension at index 6 and the copy of the savings behind it both pass to the spouse. There is
// one node for the spouse, and its source must be the pension, which comes first.
test('whom several items pass to is edited where the first of them stands', () => {
  const plan = withAccount('pension', { survivorPct: 50 });
  plan.accounts.push({
    ...(plan.accounts.find(({ id }) => id === 'savings') as Account),
    id: 'later',
    estateBeneficiary: { destination: 'spouse' },
  });
  const spouse = buildHouseholdGraph(plan).nodes.find(({ id }) => id === 'estate:spouse');
  expect(spouse).toMatchObject({ source: 'accounts[6].survivorPct', editSurface: 'accounts' });
});

test('Social Security without a benefit or earnings cannot be estimated, also where its id is there twice', () => {
  const plan = samplePlan();
  plan.incomes = [benefit('a', { earnings: [] }), benefit('b', { earnings: [EARNED] })];
  // This is a function because the plan changes below, and the graph has to be built again to show
  // it.
  const incomes = () => buildHouseholdGraph(plan).nodes.filter(({ kind }) => kind === 'income');
  const unknown = 'No PIA or earnings record. The benefit cannot be estimated';
  expect(incomes().map(({ completeness }) => completeness)).toEqual([
    { state: 'unknown', missing: [unknown] },
    { state: 'complete', missing: [] },
  ]);
  // The third stream repeats the id "a" and has no earnings either. Both streams with that id stay
  // `unknown`, as a missing estimate outranks other gaps, and the later one gets the suffix ":2".
  plan.incomes.push(benefit('a', {}));
  const twice = 'Duplicate income stream id "a": provenance ambiguous';
  expect(incomes().map(({ id, completeness }) => [id, completeness.state])).toEqual([
    ['inc:a', 'unknown'],
    ['inc:b', 'complete'],
    ['inc:a:2', 'unknown'],
  ]);
  // The item's own facts come before the one about its id.
  expect(incomes()[0]?.completeness.missing).toEqual([unknown, twice]);
});

test('items never share an id, whatever ids the plan gives them', () => {
  // Backslash, colon and ">" get a backslash before them, as the last two separate the parts of
  // node and edge ids. A hyphen alone stays as it is.
  expect(encodeIdComponent('a\\b:c>d-e')).toBe('a\\\\b\\:c\\>d-e');
  const plan = samplePlan();
  const [savings] = plan.accounts as [Account];
  // The second "x" becomes "acct:x:2". The third account really has the id "x:2" and would collide
  // with it if its colon were not escaped.
  plan.accounts = ['x', 'x', 'x:2'].map((id) => ({ ...savings, id }));
  const accounts = buildHouseholdGraph(plan).accountNodes;
  expect(accounts.map(({ nodeId }) => nodeId)).toEqual(['acct:x', 'acct:x:2', 'acct:x\\:2']);
  // Although two accounts share an id, each node must keep its own account, in the order of the
  // plan.
  expect(accounts.map(({ account }) => account)).toEqual(plan.accounts);
});

/**
 * An id that the sample lacks changes nothing, so a row with a mistyped id would test the plain
 * sample. The cast is needed because a partial change merged into a union no longer matches one of
 * its members for the compiler.
 */
function withAccount(id: string, change: Partial<Account>): Plan {
  const plan = samplePlan();
  plan.accounts = plan.accounts.map((account) =>
    account.id === id ? ({ ...account, ...change } as Account) : account,
  );
  return plan;
}

const RENT: IncomeStream = {
  type: 'recurring',
  id: 'rent',
  label: 'Rent',
  annualAmount: 12_000,
  startYear: null,
  endYear: null,
  inflationAdjusted: true,
  taxTreatment: 'ordinary',
};

const EARNED = { year: 2020, amount: 50_000 };

/**
 * The change is spread last, so `{ earnings: [] }` replaces the null while `{}` keeps it. Both
 * count as no earnings record.
 */
function benefit(id: string, change: { earnings?: (typeof EARNED)[] }): IncomeStream {
  const claimAge = { years: 67, months: 0 };
  return {
    type: 'socialSecurity',
    id,
    personId: 'ann',
    piaMonthly: null,
    earnings: null,
    claimAge,
    ...change,
  };
}
