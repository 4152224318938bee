/*
 * Checks how rows that share an id are told apart, first in the plan's accounts and policies and
 * then in the lists that scenarios carry. The tests go through `normalizeCurrentPlan`, so they
 * also cover how the new ids reach both places. In a scenario the question is which of the plan's
 * rows a copy stands for, and the cases go from exact copies to edited ones and to rows that the
 * plan does not have.
 */
import { expect, test } from 'vitest';
import type { JsonRecord } from '../foundation/jsonValues.ts';
import { normalizeCurrentPlan } from './normalizePlan.ts';
import { storedPlan } from './testing/storedPlan.ts';

/**
 * Minimal rows with just the members that decide a case. Accounts have a `type` and policies a
 * `kind`, which the first test uses to sort them into their lists.
 */
const cash = (id: string, name = 'Cash') => ({ type: 'cash', id, name });
const home = (id: string, name = 'Home', value = 1) => ({ type: 'property', id, name, value });
const debt = (id: string) => ({ type: 'debt', id, name: 'Loan' });
const ltc = (id: string) => ({ kind: 'ltc', id, name: 'Care' });
const life = (id: string, name = 'Life') => ({ kind: 'permanentLife', id, name });

// The cash account keeps the id even when it is listed last, and without one the first home keeps
// it. A number is added once a name is taken: two homes beside cash become `x-property` and
// `x-property-2`. In the fifth case the text `x-property` is merely the name of an account, yet it
// is avoided as well.
test.each([
  { rows: [cash('x'), home('x')], ids: ['x', 'x-property'] },
  { rows: [home('x'), debt('x'), cash('x')], ids: ['x-property', 'x-debt', 'x'] },
  { rows: [cash('x'), home('x'), home('x')], ids: ['x', 'x-property', 'x-property-2'] },
  { rows: [home('x'), home('x')], ids: ['x', 'x-property'] },
  { rows: [cash('x', 'x-property'), home('x')], ids: ['x', 'x-property-2'] },
  { rows: [cash('x'), life('x'), ltc('x'), ltc('x')], ids: ['x', 'x-policy', 'x', 'x-policy-2'] },
  // Rows of one account may share its id. So may a pension, because no yearly figures are listed
  // under its id.
  { rows: [cash('x'), cash('x')], ids: ['x', 'x'] },
  { rows: [home('x'), { type: 'pension', id: 'x', ownerPersonId: 'ann' }], ids: ['x', 'x'] },
])('$rows.length rows of one id become $ids', ({ rows, ids }) => {
  const accounts = rows.filter((row) => 'type' in row);
  const insurance = rows.filter((row) => 'kind' in row);
  const { raw } = normalizeCurrentPlan(storedPlan({ accounts, insurance }));
  const listed = raw as { accounts: JsonRecord[]; insurance: JsonRecord[] };
  // Accounts are listed before policies, so `ids` must be in that order too.
  expect([...listed.accounts, ...listed.insurance].map(({ id }) => id)).toEqual(ids);
});

// `accountId` is the id from before the change, the one that both rows had. The keeper is
// described by name and type, since its id would not tell it from the other row.
test('a repair tells who keeps the id', () => {
  const document = storedPlan({ accounts: [cash('x'), home('x')], insurance: [life('x')] });
  const kept = { keptName: 'Cash', keptType: 'cash' };
  expect(normalizeCurrentPlan(document).repairs).toEqual([
    {
      kind: 'sharedIdSeparated',
      accountId: 'x',
      accountName: 'Home',
      newAccountId: 'x-property',
      renamedType: 'property',
      ...kept,
    },
    {
      kind: 'sharedIdSeparated',
      accountId: 'x',
      accountName: 'Life',
      newAccountId: 'x-policy',
      renamedType: 'permanentLife',
      ...kept,
    },
  ]);
});

/**
 * `before` defaults to the new value, for edits where the replaced value does not matter.
 */
const set = (path: string, value: unknown, before: unknown = value) => ({
  op: 'set',
  path,
  before: { present: true, value: before },
  value,
});
/**
 * The plan's rows after the repair. The cabin is listed first and gets `x-property`, so the house
 * gets `x-property-2`.
 */
const separated = [cash('x'), home('x-property', 'Cabin', 5), home('x-property-2', 'House', 9)];

/** The plan has cash, a cabin and a house under one id. */
test.each([
  {
    rule: 'copies follow the plan, and so does what they replace',
    patch: {
      operations: [set('/accounts', [cash('x'), home('x', 'House', 9)], [home('x', 'Cabin', 5)])],
    },
    becomes: {
      operations: [set('/accounts', [cash('x'), separated[2]], [separated[1]])],
    },
  },
  {
    rule: 'edited copies are known by name and type',
    patch: { accounts: [home('x', 'House', 1), home('x', 'Cabin', 1)] },
    becomes: { accounts: [home('x-property-2', 'House', 1), home('x-property', 'Cabin', 1)] },
  },
  {
    rule: "a row of the scenario's own takes a name that it does not have yet",
    patch: { accounts: [cash('x'), home('x', 'Cabin', 5), home('x', 'Barn', 5)] },
    becomes: { accounts: [cash('x'), separated[1], home('x-property-2', 'Barn', 5)] },
  },
  {
    rule: "policies are held against the plan's accounts, which the scenario does not take over",
    patch: { operations: [set('/insurance', [life('x')], [])] },
    becomes: { operations: [set('/insurance', [life('x-policy')], [])] },
  },
  {
    rule: 'other edits stay',
    patch: { operations: [{ op: 'remove', path: '/insurance' }, set('/household/state', 'x')] },
    becomes: { operations: [{ op: 'remove', path: '/insurance' }, set('/household/state', 'x')] },
  },
])('in scenarios: $rule', ({ patch, becomes }) => {
  const document = storedPlan({
    accounts: [cash('x'), home('x', 'Cabin', 5), home('x', 'House', 9)],
    scenarios: [{ id: 'scenario', name: 'Scenario', patch }],
  });
  // The scenario lists leave out or reorder rows, so numbering each list afresh would give wrong
  // ids: a lone copy of the house must become `x-property-2`, not `x-property`. The barn matches
  // no row of the plan and may take `x-property-2`, because the house is not in that scenario.
  const { raw } = normalizeCurrentPlan(document);
  expect(raw).toMatchObject({ accounts: separated });
  expect(raw).toHaveProperty('scenarios.0.patch', becomes);
});

test('of two edited copies of one name, the one with more in common follows', () => {
  // The second flat in the plan, so it is the one renamed to `x-property`. In the scenario its
  // copy has a new value and comes first, which leaves `rented` as the sign of which flat it is.
  const flat = { ...home('x', 'Flat', 3), rented: true };
  const document = storedPlan({
    accounts: [home('x', 'Flat', 1), flat],
    scenarios: [
      { id: 's', name: 's', patch: { accounts: [{ ...flat, value: 4 }, home('x', 'Flat', 2)] } },
    ],
  });
  const { raw } = normalizeCurrentPlan(document);
  expect(raw).toHaveProperty('scenarios.0.patch.accounts', [
    { ...flat, id: 'x-property', value: 4 },
    home('x', 'Flat', 2),
  ]);
});

test.each([
  ['copies', [home('x'), home('x')]],
  ['edited copies', [home('x', 'Home', 2), home('x', 'Home', 3)]],
])('two rows that are alike are followed by one of their %s each', (_what, copies) => {
  // Nothing sets the two homes apart, and the edited values 2 and 3 both differ from the stored 1.
  // Order then decides, and a row that already has its copy must not be matched again, or both
  // copies would end up as `x-property`.
  const document = storedPlan({
    accounts: [cash('x'), home('x'), home('x')],
    scenarios: [{ id: 's', name: 's', patch: { accounts: copies } }],
  });
  const { raw } = normalizeCurrentPlan(document);
  expect(raw).toMatchObject({
    scenarios: [{ patch: { accounts: [{ id: 'x-property' }, { id: 'x-property-2' }] } }],
  });
});
