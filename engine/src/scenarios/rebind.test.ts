/*
 * Checks that scenarios stay usable when their plan is copied, renamed or written to a file.
 * Rebinding replaces the base of an envelope, the newer kind of scenario, with the id, schema
 * version and fingerprint of the present plan. Conversion turns an older scenario that deletes
 * members into such an envelope. Scenarios that do not qualify must come through untouched.
 */
import { expect, test } from 'vitest';
import { migratePlanToCurrent } from '../migration/migratePlan.ts';
import { storedScenario } from '../migration/testing/storedPlan.ts';
import type { Plan, Scenario } from '../model/planSchema.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { applyScenarioPatchInput, mutateOperations } from './applyOperations.ts';
import {
  convertUndefinedLegacyScenarioPatches,
  type RebindingOptions,
  rebindScenarioPatchesToPlan,
  withPlanId,
} from './rebind.ts';

const move = {
  op: 'set',
  path: '/household/state',
  before: { present: true, value: 'KY' },
  value: 'OH',
};
const older: Scenario = { id: 'older', name: 'Older', patch: { household: { state: 'OH' } } };
const broken: Scenario = { id: 'broken', name: 'Broken', patch: { kind: 'unknown' } };

test('a copy of a plan takes its scenarios along, whichever plan they were made for', () => {
  const scenarios = [storedScenario(6, [move], 'original'), older, broken];
  const copy: Plan = { ...samplePlan(), id: 'copy', scenarios };
  const rebound = rebindScenarioPatchesToPlan(copy);
  // The snapshot can match only if the base now holds the fingerprint of the copy, not that of the
  // plan named before.
  expect(mutateOperations(rebound, rebound.scenarios[0]?.patch)).toMatchObject({
    ok: true,
    baseSnapshotMatches: true,
  });
  expect(rebound.scenarios.slice(1)).toEqual([older, broken]);
});

test('a plan without scenarios to pin, or one that does not parse, is handed back itself', () => {
  const scenarios = [storedScenario(7, [move], 'original')];
  const plan: Plan = { ...samplePlan(), scenarios };
  // In order: no envelope that parses, an envelope that names another plan, one that names schema
  // version 7 instead of 6, and a plan whose empty name fails to parse.
  const cases: readonly (readonly [Plan, RebindingOptions])[] = [
    [{ ...plan, scenarios: [older, broken] }, {}],
    [plan, { matchingPlanIdOnly: true }],
    [plan, { matchingPlanSchemaVersion: 6 }],
    [{ ...plan, name: '' }, {}],
  ];
  for (const [unbound, options] of cases) {
    expect(rebindScenarioPatchesToPlan(unbound, options)).toBe(unbound);
  }
});

test('a plan under another id takes its scenarios and filing records along, even while it is invalid', () => {
  const scenarios = [storedScenario(7, [move], 'plan'), storedScenario(7, [move], 'original')];
  const record = { planId: 'plan', ownerPersonId: 'ann' } as never;
  const facts = { ownedNonRothIraAnnualFilingSourceRecords: [record] };
  const before: Plan = { ...samplePlan(), id: 'plan', scenarios };
  const basesIn = (plan: Plan) => plan.scenarios.map(({ patch }) => patch['base']);

  const renamed = withPlanId(before, 'new');
  expect(mutateOperations(renamed, renamed.scenarios[0]?.patch)).toMatchObject({
    ok: true,
    baseSnapshotMatches: true,
  });
  // The second scenario names a different plan, so renaming this one must not claim it.
  expect(basesIn(renamed)[1]).toEqual(basesIn(before)[1]);
  // The ids are replaced in a clone, so the plan passed in keeps its old bases.
  expect(basesIn(before)).toMatchObject([{ planId: 'plan' }, { planId: 'original' }]);

  // Without a name the draft cannot be parsed, so no new fingerprint is computed. The ids still
  // change, because withPlanId replaces them before it asks for rebinding.
  const draft = withPlanId({ ...before, name: '', retirementActionAnnualTaxFacts: facts }, 'new');
  expect(basesIn(draft)).toMatchObject([{ planId: 'new' }, { planId: 'original' }]);
  expect(draft.retirementActionAnnualTaxFacts).toEqual({
    ownedNonRothIraAnnualFilingSourceRecords: [{ planId: 'new', ownerPersonId: 'ann' }],
  });
});

const plan: Plan = { ...samplePlan(), incomeFloor: { ladders: [] } };
const withoutFloor: Scenario = { id: 'off', name: 'No floor', patch: { incomeFloor: undefined } };

test('a scenario that takes something away keeps doing so in a file', () => {
  // Only the scenario without a floor relies on undefined. The one with NaN is not converted, and
  // it must not stop the conversion of its neighbour either.
  const stored = {
    ...plan,
    scenarios: [older, withoutFloor, { id: 'bad', name: 'Bad', patch: { x: NaN } }],
  };
  const result = migratePlanToCurrent(stored);
  expect(result).toMatchObject({
    ok: true,
    repairs: [{ kind: 'legacyScenarioConverted', scenarioId: 'off', scenarioName: 'No floor' }],
  });
  // JSON drops undefined members, so without the conversion this scenario would come back as an
  // empty patch and keep the floor.
  const scenarios: Scenario[] = JSON.parse(JSON.stringify(result.ok && result.plan.scenarios));
  expect(scenarios[0]).toEqual(older);
  const variant = applyScenarioPatchInput(plan, scenarios[1]?.patch ?? {});
  expect(variant.ok && variant.plan.incomeFloor).toBeUndefined();
  expect(variant.ok).toBe(true);
  // Converting again gives the same envelope, because its creation time comes from the plan's
  // updatedAtIso and not from a clock.
  expect(migratePlanToCurrent(stored)).toEqual(result);
});

// The first patch yields no operations, since parsing fills the deleted list in again. The second
// removes a required section. In the third, the plan's updatedAtIso would become the envelope's
// createdAtIso.
test.each([
  ['changes nothing', plan, { careEvents: undefined }],
  ['does not apply', plan, { household: undefined }],
  [
    'would carry a time without a zone',
    { ...plan, updatedAtIso: '2026-07-01T12:00:00' },
    withoutFloor.patch,
  ],
])('a scenario that %s stays as it is', (_, base, patch) => {
  const unconverted = { ...base, scenarios: [{ id: 's', name: 's', patch }] };
  expect(convertUndefinedLegacyScenarioPatches(unconverted)).toEqual({
    plan: unconverted,
    converted: [],
  });
});
