/*
 * Tests the map from a plan down to its drawn boxes and lines. Most cases build a graph from a
 * plan, turn it into a view model and compare labels, totals, relations and screen-reader names.
 * The others call the geometry, arrow-key and scaling helpers directly, with small coordinates
 * that can be checked by hand. Some cases change the plan after building it, and each later view
 * builds its graph anew, so it reflects the change.
 */
import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { exampleCouple } from '../examples/households/exampleCouple.ts';
import { buildHouseholdGraph } from './householdGraph.ts';
import { nodeInDirection } from './mapKeys.ts';
import { edgePath, HEADER_H, NODE_H, NODE_W } from './mapLayout.ts';
import { buildMapViewModel, buildStaticMapModel, type MapNodeView } from './mapViewModel.ts';

/**
 * Goes through the graph on every call, as the view model takes a graph and not a plan. Keep it
 * uncached: the tests change a plan between two calls and expect different results.
 */
const viewOf = (plan: Plan, options = {}) => buildMapViewModel(buildHouseholdGraph(plan), options);

const labelsOf = ({ nodes }: { readonly nodes: readonly MapNodeView[] }) =>
  nodes.map(({ label }) => label);

test('a person alone is a map of one box', () => {
  const plan = samplePlan();
  // With accounts emptied and one person left, the box and its column header alone decide the
  // size, and no line has two ends to join.
  const view = viewOf({
    ...plan,
    accounts: [],
    household: { ...plan.household, people: plan.household.people.slice(0, 1) },
  });
  expect(view).toMatchObject({
    columns: [{ id: 'people', x: 0 }],
    width: NODE_W,
    height: HEADER_H + NODE_H,
    edges: [],
    scope: 'household',
  });
});

test('one partner’s part has what is theirs or shared, and whatever that passes to or is paid from', () => {
  const plan = exampleCouple.build();
  const [alex, sam] = plan.household.people;
  const ofAlex = viewOf(plan, { focusPersonId: alex?.id });
  expect(labelsOf(ofAlex)).toEqual([
    'Alex',
    'Wages: Alex',
    'Social Security: Alex',
    'Savings',
    'Joint brokerage',
    'Alex RSUs',
    'Alex 401(k)',
    'Alex Roth IRA',
    'Home',
    'Mortgage',
    'Alex whole life',
    'Alex LTC',
    'Estate',
  ]);
  // The scope is `shown` because a person is in focus, and the totals cover the listed boxes and
  // not the whole household.
  expect(ofAlex).toMatchObject({ scope: 'shown', totals: { netWorthText: '$2,035,000' } });

  const samsIra = plan.accounts.find(({ name }) => name === 'Sam IRA');
  const wholeLife = plan.insurance.find(({ kind }) => kind === 'permanentLife');
  // Checking the kind again narrows the union type, so that `beneficiary` can be set below.
  if (!sam || !samsIra || wholeLife?.kind !== 'permanentLife') throw new Error('No such example');
  // Links both partners through one policy: Alex's life insurance now passes to Sam. The ladder
  // below is paid from Sam's IRA and names no person itself.
  wholeLife.beneficiary = sam.id;
  plan.incomeFloor = {
    ladders: [
      {
        id: 'bridge',
        name: 'Bridge',
        purpose: 'bridge',
        startYear: 2030,
        endYear: 2031,
        annualRealAmount: 1,
        purchase: { year: 2029, fundingAccountId: samsIra.id },
      },
    ],
  };
  // The ladder hangs on Sam's account alone, so it stays out of Alex's part. Sam's part has it
  // through that account, and has Alex's policy through the beneficiary.
  expect(labelsOf(viewOf(plan, { focusPersonId: alex?.id }))).not.toContain('Bridge');
  expect(labelsOf(viewOf(plan, { focusPersonId: sam.id }))).toEqual(
    expect.arrayContaining(['Bridge', 'Alex whole life']),
  );
});

test('without its groups, only people are left, and totals count only what is shown', () => {
  const plan = samplePlan();
  // An empty list differs from leaving the option out, which would show every column. People have
  // no amounts, so the totals are zero.
  expect(viewOf(plan, { visibleColumns: [] })).toMatchObject({
    columns: [{ id: 'people' }],
    scope: 'shown',
    totals: { assetsText: '$0', liabilitiesText: '$0' },
  });
  // The home alone counts $400,000 in this plan, so a net worth of $310,000 shows that debts in
  // the same column are subtracted.
  expect(viewOf(plan, { visibleColumns: ['propertyDebt'] }).totals?.netWorthText).toBe('$310,000');
});

test('a box says what it is, what it is worth, what is missing, and what it has to do with others', () => {
  const plan = samplePlan();
  const home = plan.accounts.find(({ id }) => id === 'home');
  if (home?.type !== 'property') throw new Error('No such account');
  home.hecm = { openYear: 2030, growthRatePct: 5, drawPolicy: 'lastResort' };
  home.plannedSaleYear = 2040;
  const boxOf = (options = {}) => viewOf(plan, options).nodes.find(({ id }) => id === 'acct:home');
  const missing = 'needs attention: Planned sale has no cost basis or net-proceeds estimate';
  expect(boxOf()).toMatchObject({
    ariaLabel: `Home, Property, $400,000, HECM line of credit (opened 2030), ${missing}`,
    relations: ['Owned by Ann (joint)', 'Owned by Ben (joint)'],
    to: 'accounts',
  });
  // `hasAmount` stays true while the text is null, so a hidden amount can be told from one that
  // does not exist.
  expect(boxOf({ hideAmounts: true })).toMatchObject({
    amountText: null,
    hasAmount: true,
    ariaLabel: `Home, Property, amount hidden, HECM line of credit (opened 2030), ${missing}`,
  });
  // Ann has no amount at all, so her name skips that part instead of saying "amount hidden".
  expect(viewOf(plan).nodes[0]?.ariaLabel).toBe(
    'Ann, Person, needs attention: No Social Security record entered',
  );
});

// The first box is 152 wide, so a line to the right leaves at x = 152 and arrives at x = 196. Its
// control points lie halfway, at (152 + 196) / 2 = 174. In the last case both sides are at x =
// 152, and the curve is expected to bulge to x = 100 instead of collapsing into a straight line.
test.each([
  ['to the right', { x: 0, y: 0 }, { x: 196, y: 60 }, 'M 152 26 C 174 26, 174 86, 196 86'],
  ['to the left', { x: 196, y: 60 }, { x: 0, y: 0 }, 'M 196 86 C 174 86, 174 26, 152 26'],
  ['within a column', { x: 196, y: 0 }, { x: 196, y: 60 }, 'M 348 26 C 272 26, 272 86, 196 86'],
  [
    'between sides that touch',
    { x: 0, y: 0 },
    { x: 152, y: 60 },
    'M 152 26 C 100 26, 100 86, 152 86',
  ],
])('a line %s joins the sides that face each other', (_where, from, to, path) => {
  expect(edgePath(from, to)).toBe(path);
});

test('arrow keys lead to the box beside, or to the last of a shorter column', () => {
  const at = (col: number, row: number) => ({ col, row });
  // Column 0 has three rows and column 1 has two, so moving right from row 2 has no box directly
  // beside it and must end at row 1.
  const nodes = [at(0, 0), at(0, 1), at(0, 2), at(1, 0), at(1, 1)];
  const from = (col: number, row: number, key: string) => nodeInDirection(nodes, { col, row }, key);
  expect(from(0, 2, 'ArrowRight')).toBe(nodes[4]);
  expect(from(1, 0, 'ArrowLeft')).toBe(nodes[0]);
  expect(from(0, 2, 'ArrowUp')).toBe(nodes[1]);
  expect(from(0, 2, 'ArrowDown')).toBeUndefined();
  expect(from(1, 1, 'ArrowRight')).toBeUndefined();
});

test('a drawing fits into the room that it has, and is never enlarged', () => {
  const plan = samplePlan();
  const { vm, width, height } = buildStaticMapModel(plan);
  expect({ width, height }).toEqual({ width: vm.width, height: vm.height });
  // The width would allow a scale of 2 and the height 0.5. The smaller one wins and applies to
  // both sides, which keeps the proportions.
  const half = buildStaticMapModel(plan, { fitWidthPx: vm.width * 2, fitHeightPx: vm.height / 2 });
  expect(half).toMatchObject({ scale: 0.5, width: vm.width / 2, height: vm.height / 2 });
});
