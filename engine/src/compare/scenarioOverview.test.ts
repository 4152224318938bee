/*
 * Checks the table of a plan with its scenarios, and the list of changes that a scenario makes.
 * The first test uses patches of the older kind, which are partial plans, and the second uses
 * single operations in a patch envelope.
 */
import { expect, test } from 'vitest';
import { householdPlan } from '../projection/simulate/testing/projected.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import { compareScenarios, diffScenarioPatch } from './scenarioOverview.ts';

const ofScenario = (name: string, patch: object) => ({ id: name, name, patch });

test('a plan stands beside its scenarios, and one that does not fit says why', () => {
  // The plan spends 0 by default, so 'Same' asks for what is already there.
  const plan = householdPlan({
    scenarios: [
      ofScenario('Frugal', { expenses: { baseAnnual: 10_000 } }),
      ofScenario('Same', { expenses: { baseAnnual: 0 } }),
      ofScenario('Broken', { expenses: { baseAnnual: -5 } }),
    ],
  });
  const rows = compareScenarios(plan, { startYear: 2026, taxCalculatorForPlan: taxCalculatorFor });
  expect(rows.map(({ name }) => name)).toEqual(['Base plan', 'Frugal', 'Same', 'Broken']);
  expect(rows.map(({ changesNothing }) => changesNothing)).toEqual([false, false, true, false]);
  expect(rows[1]?.summary?.depletionYear).toBe(2026);
  // The changes are listed even though the scenario was refused, so a reader can see the value at
  // fault.
  expect(rows[3]).toMatchObject({
    summary: null,
    error: expect.stringContaining('Scenario overrides are invalid: expenses.baseAnnual'),
    diff: [{ path: 'expenses.baseAnnual', baseValue: 0, scenarioValue: -5 }],
  });
});

// The plan has an inflation of 0 and no `requiredAnnual`. Setting the first to 0 or removing the
// second therefore changes nothing.
test.each([
  [{ op: 'set', path: '/assumptions/inflationPct', value: 0 }, []],
  [{ op: 'remove', path: '/expenses/requiredAnnual' }, []],
  [
    { op: 'set', path: '/expenses/requiredAnnual', value: 9 },
    [{ path: 'expenses.requiredAnnual', scenarioValue: 9 }],
  ],
  [
    { op: 'remove', path: '/assumptions/inflationPct' },
    [{ path: 'assumptions.inflationPct', baseValue: 0 }],
  ],
])('%j changes %j', (operation, expected) => {
  // Every operation claims a `before` of 0, even for the absent `requiredAnnual`. The expected
  // entries show that the base value is read from the plan instead.
  const patch = {
    kind: 'corvanta.scenario-patch',
    version: 1,
    base: { planId: 'plan', planSchemaVersion: 7, snapshotHash: `fnv1a64:${'0'.repeat(16)}` },
    title: 'Change',
    rationale: null,
    createdAtIso: '2026-01-01T00:00:00.000Z',
    actor: { kind: 'user' },
    operations: [{ ...operation, before: { present: true, value: 0 } }],
  };
  expect(diffScenarioPatch(householdPlan(), patch)).toEqual(expected);
});
