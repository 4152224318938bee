/*
 * Checks how a stored plan is opened: which documents are refused, what the steps between versions
 * change, and what happens to the scenarios that were made for the plan. Most cases send a stored
 * document through the whole of `migratePlanToCurrent`. Others call a single step, where its own
 * result matters or where it must hand back the very object it was given. Some apply a migrated
 * scenario to the migrated plan with `mutateOperations`, because the two have to fit each other
 * after the migration.
 */
import { describe, expect, test } from 'vitest';
import type { JsonRecord } from '../foundation/jsonValues.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { mutateOperations } from '../scenarios/applyOperations.ts';
import { legacyActionCandidate } from './legacyActionIds.ts';
import {
  addOneTimeInflationElection,
  defaultRegistry,
  migratePlanToCurrent,
  migratePlanV1ToV2,
  migrateScenarioOneTimeIncomes,
} from './migratePlan.ts';
import { openedPlan, storedPlan, storedScenario } from './testing/storedPlan.ts';

const { strategies } = samplePlan();

// The version is checked only once the document is known to be a record, so a list or a JSON
// string is `not_object` even with a good version inside. With 7 as the current version, 8 is the
// first that is too new.
test.each([
  [null, 'not_object'],
  [[{ schemaVersion: 7 }], 'not_object'],
  ['{"schemaVersion":7}', 'not_object'],
  [{}, 'bad_version'],
  [{ schemaVersion: '7' }, 'bad_version'],
  [{ schemaVersion: 0 }, 'bad_version'],
  [{ schemaVersion: 1.5 }, 'bad_version'],
  [{ schemaVersion: 8 }, 'newer_than_app'],
])('%j is refused: %s', (document, reason) => {
  expect(migratePlanToCurrent(document)).toEqual({ ok: false, reason });
});

test('a plan that is still wrong after its migration is refused with its issues', () => {
  expect(migratePlanToCurrent(storedPlan({ schemaVersion: 3, name: '' }))).toEqual({
    ok: false,
    reason: 'invalid_after_migration',
    issues: [expect.stringMatching(/^name: Too small/)],
  });
});

// From version 2 the step of version 2 runs, and then the one of version 3 is not found. A plan of
// version 4 starts beyond the gap, so the same registry opens it.
test('a version without a step refuses the plans that need it, and no others', () => {
  const registry = new Map([...defaultRegistry].filter(([version]) => version !== 3));
  expect(migratePlanToCurrent(storedPlan({ schemaVersion: 2 }), registry)).toEqual({
    ok: false,
    reason: 'missing_step',
  });
  expect(migratePlanToCurrent(storedPlan({ schemaVersion: 4 }), registry).ok).toBe(true);
});

// Version 1 goes through six steps and version 7 through none, yet both must end as the same plan.
// The empty `repairs` show that filling in what a version lacks is not reported as a repair.
test.each([1, 2, 3, 4, 5, 6, 7])('a plan of version %i opens as it was', (schemaVersion) => {
  expect(migratePlanToCurrent(storedPlan({ schemaVersion }))).toEqual({
    ok: true,
    repairs: [],
    plan: samplePlan(),
  });
});

/**
 * An action as version 1 stored it, without an `actionId`.
 */
const aggregate: JsonRecord = {
  kind: 'legacyAggregateWithdrawal',
  year: 2030,
  requestedAmount: 10_000,
  provenance: { source: 'migration' },
  legacyCategory: 'spending',
};
const seed = legacyActionCandidate(aggregate)?.seed;
const first = { ...aggregate, actionId: seed };
/**
 * Two equal actions have the same seed, so the second in a schedule is told apart by the suffix
 * `-2`.
 */
const second = { ...aggregate, actionId: `${seed}-2` };
const PATH = '/strategies/retirementActions';
const withActions = (actions: readonly JsonRecord[]) => ({
  ...strategies,
  retirementActions: actions,
});
/**
 * Takes the member out altogether, because a schedule that is absent is treated differently from
 * an empty one.
 */
const { retirementActions: _, ...withoutActions } = strategies;

// The expected `actions` are those of the plan after the scenario is applied. A removal turns into
// a `set` to an empty list, because a migrated plan always has a schedule. Where `/strategies` is
// replaced by a value without a schedule, the plan's migrated one is put in.
describe('from version 1, actions without an id get one, the same in each scenario', () => {
  test.each([
    {
      what: 'a schedule that is removed becomes an empty one',
      plan: withActions([aggregate]),
      operation: { op: 'remove', path: PATH, before: { present: true, value: [aggregate] } },
      actions: [],
    },
    {
      what: 'a schedule where the plan had none',
      plan: withoutActions,
      operation: {
        op: 'set',
        path: PATH,
        before: { present: false },
        value: [aggregate, aggregate],
      },
      actions: [first, second],
    },
    {
      what: "strategies without a schedule keep the plan's",
      plan: withActions([aggregate]),
      operation: {
        op: 'set',
        path: '/strategies',
        before: { present: true, value: withActions([aggregate]) },
        value: { ...withoutActions, qcdAnnual: 5_000 },
      },
      actions: [first],
    },
  ])('$what', ({ plan, operation, actions }) => {
    const scenarios = [storedScenario(1, [operation])];
    const { plan: migrated } = openedPlan(
      storedPlan({ schemaVersion: 1, strategies: plan, scenarios }),
    );
    const variant = mutateOperations(migrated, migrated.scenarios[0]?.patch);
    // `baseSnapshotMatches` holds only if the `before` values and the `base` of the patch were
    // brought along with the plan. Correct actions alone would not show that.
    expect(variant).toMatchObject({ ok: true, baseSnapshotMatches: true });
    expect(variant.ok && variant.plan.strategies.retirementActions).toEqual(actions);
  });

  test('in overrides of the older kind, but in no envelope of another plan or version', () => {
    // Of the four scenarios only the first changes. The second has strategies but no schedule, and
    // in a patch of the older kind the plan's is not filled in. The last two are envelopes whose
    // plan id or version differs from the document's.
    const operation = { op: 'set', path: PATH, before: { present: false }, value: [aggregate] };
    const scenarios = [
      { id: 'a', name: 'a', patch: { strategies: { retirementActions: [aggregate] } } },
      { id: 'b', name: 'b', patch: { strategies: { qcdAnnual: 5_000 } } },
      storedScenario(1, [operation], 'another-plan'),
      storedScenario(2, [operation]),
    ];
    const document = storedPlan({ schemaVersion: 1, scenarios });
    expect(migratePlanV1ToV2(document)['scenarios']).toEqual([
      { id: 'a', name: 'a', patch: { strategies: { retirementActions: [first] } } },
      ...scenarios.slice(1),
    ]);
    // The later steps and the rebinding must leave the other plan's envelope alone, too.
    expect(openedPlan(document).plan.scenarios[2]).toEqual(scenarios[2]);
  });

  // `toBe` asks for the same object, not just an equal one: a step reports that nothing changed by
  // returning its input.
  test('a document that has nothing to change, or no strategies, is handed back itself', () => {
    for (const members of [{}, { strategies: null }, { scenarios: 'none' }]) {
      const document = storedPlan(members);
      expect(migratePlanV1ToV2(document)).toBe(document);
    }
  });
});

// An income is open if it has no `inflationAdjusted` member of its own. Only a `oneTime` income
// gets `false`; one that already says `true` keeps it.
describe('from version 4, one-time incomes stay in dollars of their year', () => {
  const open = {
    type: 'oneTime',
    id: 'gift',
    label: 'Gift',
    year: 2030,
    amount: 1,
    taxTreatment: 'none',
  };
  const inflated = { ...open, inflationAdjusted: true };
  const recurring = { type: 'recurring', id: 'rent' };
  const settled = { ...open, inflationAdjusted: false };

  test('unless they say otherwise', () => {
    expect(addOneTimeInflationElection([open, inflated, recurring, null])).toEqual([
      settled,
      inflated,
      recurring,
      null,
    ]);
    expect(openedPlan(storedPlan({ schemaVersion: 4, incomes: [open] })).plan.incomes).toEqual([
      settled,
    ]);
  });

  test('in scenarios too', () => {
    // The same value stands on both sides of the operation, so the expected result shows that
    // `before` is migrated along with `value`.
    const set = (path: string, value: unknown) => ({
      op: 'set',
      path,
      before: { present: true, value },
      value,
    });
    const before = [
      { patch: { incomes: [open] } },
      { patch: { operations: [set('/incomes', [open]), set('/incomes/0', open)] } },
    ];
    const after = [
      { patch: { incomes: [settled] } },
      { patch: { operations: [set('/incomes', [settled]), set('/incomes/0', settled)] } },
    ];
    // These stay as they are, although some hold an open income: `/incomes/0/amount` and
    // `/expenses` are not places of a whole income. A patch whose `operations` is no list counts
    // as the older kind, and its income has already chosen.
    const others = [
      { patch: { operations: [set('/incomes/0/amount', open), set('/expenses', open)] } },
      { patch: { operations: null, incomes: [inflated] } },
      { patch: null },
    ];
    expect(migrateScenarioOneTimeIncomes([...before, ...others])).toEqual([...after, ...others]);
    // With nothing to change, the list itself comes back.
    expect(migrateScenarioOneTimeIncomes(others)).toBe(others);
  });
});

describe('scenarios of a migrated plan', () => {
  const move = {
    op: 'set',
    path: '/household/state',
    before: { present: true, value: 'KY' },
    value: 'OH',
  };

  // The plan is stored at version 5, so only the first scenario names both its id and its version.
  // The other two must come out exactly as they went in, not pinned to a plan they were not made
  // for.
  test('are pinned to it again, where they were made for it', () => {
    const scenarios = [
      storedScenario(5, [move]),
      storedScenario(5, [move], 'another-plan'),
      storedScenario(4, [move]),
    ];
    const { plan } = openedPlan(storedPlan({ schemaVersion: 5, scenarios }));
    expect(mutateOperations(plan, plan.scenarios[0]?.patch)).toMatchObject({
      ok: true,
      baseSnapshotMatches: true,
    });
    expect(plan.scenarios.slice(1)).toEqual(scenarios.slice(1));
  });

  test('stay as they are where the plan is current', () => {
    const scenarios = [storedScenario(7, [move])];
    expect(openedPlan(storedPlan({ scenarios })).plan.scenarios).toEqual(scenarios);
  });
});

// The first opening makes three repairs. Opening the same document again must give the same plan
// and repairs, which also fails if the first opening changed its input. Opening the repaired plan
// must find nothing left to repair.
test('a plan that was brought up to date opens as it is', () => {
  const joint = { ownerPersonId: null };
  const document = storedPlan({
    schemaVersion: 1,
    accounts: { ira: joint, pension: joint, home: { id: 'savings' } },
    strategies: withActions([aggregate]),
    scenarios: [{ id: 'a', name: 'a', patch: { accounts: samplePlan().accounts } }],
  });
  const { plan, repairs } = openedPlan(document);
  expect(repairs).toHaveLength(3);
  expect(openedPlan(document)).toEqual({ ok: true, plan, repairs });
  expect(openedPlan(plan)).toEqual({ ok: true, plan, repairs: [] });
});

// A value nested 100,000 levels deep overflows the stack of a function that calls itself for each
// level. The loop builds it from the inside out, without recursion.
test('no JSON value makes it throw, however deep', () => {
  let deep: unknown = 1;
  for (let level = 0; level < 100_000; level += 1) deep = { deep };
  const operation = {
    op: 'set',
    path: '/household/deep',
    before: { present: true, value: deep },
    value: deep,
  };
  // One scenario is of the older kind and one is an envelope, so the deep value meets both ways of
  // reading a patch. It also stands where accounts and strategies are expected.
  const scenarios = [
    { id: 'a', name: 'a', patch: { household: { deep }, accounts: deep, strategies: deep } },
    storedScenario(1, [operation]),
  ];
  const members = {
    household: { ...samplePlan().household, deep },
    scenarios,
    exampleSourceId: 'x',
  };
  // Version 1 takes the value through all the steps, version 7 only through what follows them.
  for (const schemaVersion of [1, 7]) {
    expect(migratePlanToCurrent({ ...samplePlan(), ...members, schemaVersion }).ok).toBe(true);
  }
});
