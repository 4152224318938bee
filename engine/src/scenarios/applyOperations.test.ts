/*
 * Checks how scenario patches are applied to a plan, and each way in which they are refused. The
 * tests share one sample plan and build patches with `set` and `remove`, whose last argument is
 * the value that the patch expects to find. They follow a patch through its stages: the comparison
 * with the plan, the edits, the parsing of the edited plan, and the check that the result holds
 * what was asked for. The last test covers the entry point that also takes the older kind of
 * patch.
 */
import { describe, expect, it } from 'vitest';
import type { Plan } from '../model/planSchema.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { applyScenarioPatchInput, conflictReport, mutateOperations } from './applyOperations.ts';
import { parseScenarioPatch } from './contract.ts';
import { scenarioPlanSnapshotHash } from './planSnapshotHash.ts';
import { remove, samplePatch, set } from './testing/samplePatch.ts';

const plan = samplePlan();
/**
 * The sample plan's state is KY, so this operation fits it.
 */
const move = set('/household/state', 'OH', 'KY');
const absent = { present: false };

/**
 * Returns no conflicts for a patch that succeeds. It also requires the issues to be just the
 * conflicts' messages. That does not hold for plans that fail to parse, so the tests for those
 * call `mutateOperations` themselves.
 */
function conflictsOf(operations: readonly unknown[], replaced?: object) {
  const result = mutateOperations(plan, samplePatch(operations, replaced));
  if (result.ok) return [];
  expect(result.issues).toEqual(result.conflicts.map(({ message }) => message));
  return result.conflicts;
}

describe('a scenario patch', () => {
  it('is applied to a copy, whole, and a second time without effect', () => {
    // The sample plan has no `incomeFloor`. Removing something below it is no conflict, even
    // though the patch expects an empty list there, because the value is already gone.
    const patch = samplePatch([
      move,
      set('/assumptions/heirTaxByClass', { hsa: 30 }),
      remove('/incomeFloor/ladders', []),
    ]);
    const once = mutateOperations(plan, patch);
    expect(once).toEqual({
      ok: true,
      baseSnapshotMatches: false,
      plan: {
        ...plan,
        household: { ...plan.household, state: 'OH' },
        assumptions: { ...plan.assumptions, heirTaxByClass: { hsa: 30 } },
      },
    });
    // Compares with a fresh sample, which would reveal an edit made to the shared plan.
    expect(plan).toEqual(samplePlan());
    // On the second run the state is already OH. That is not the KY that the patch expects, but it
    // is what the operation wants, so it passes.
    expect(once.ok && mutateOperations(once.plan, patch)).toEqual(once);
  });

  it('tells whether the plan is still as it was', () => {
    const snapshotHash = scenarioPlanSnapshotHash(plan);
    const base = { planId: 'plan', planSchemaVersion: 7, snapshotHash };
    const parse = parseScenarioPatch(samplePatch([move], { base }));
    if (!parse.ok) throw new Error(parse.issues.join());
    expect(conflictReport(plan, parse.patch)).toEqual({ baseSnapshotMatches: true, conflicts: [] });
    // The operation concerns only the household, so the snapshot hash is what reveals the change
    // to the accounts.
    const richer = { ...plan, accounts: [] };
    expect(conflictReport(richer, parse.patch).baseSnapshotMatches).toBe(false);
  });

  it('does not overwrite what was changed since, be it a single value', () => {
    // The first operation fits the plan and the second does not: the plan has KY, which is neither
    // the expected IN nor the wanted OH. The whole patch is refused for it.
    const patch = samplePatch([
      set('/assumptions/heirTaxByClass', { hsa: 30 }),
      set('/household/state', 'OH', 'IN'),
    ]);
    expect(mutateOperations(plan, patch)).toMatchObject({
      ok: false,
      conflicts: [{ kind: 'value', path: '/household/state' }],
    });
  });

  it('names every conflict, in the order of the paths', () => {
    const base = {
      planId: 'other',
      planSchemaVersion: 6,
      snapshotHash: 'fnv1a64:0123456789abcdef',
    };
    // The expected list is sorted by path, so the conflicts about the plan's id and schema stand
    // among those of the operations, although they are found first.
    const operations = [
      set('/household/state', 'OH', 'IN'),
      set('/accounts/0/name', 'Mine', 'Savings'),
      set('/incomeFloor', { ladders: [] }, { ladders: [1] }),
    ];
    expect(conflictsOf(operations, { base })).toEqual([
      {
        kind: 'invalid-path',
        path: '/accounts/0/name',
        message: 'path "/accounts/0/name" traverses an array',
      },
      {
        kind: 'value',
        path: '/household/state',
        expected: { present: true, value: 'IN' },
        actual: { present: true, value: 'KY' },
        message: 'value at "/household/state" changed since the scenario was created',
      },
      { kind: 'plan-id', path: '/id', message: 'patch targets plan "other"' },
      {
        kind: 'value',
        path: '/incomeFloor',
        expected: { present: true, value: { ladders: [1] } },
        actual: absent,
        message: 'value at "/incomeFloor" changed since the scenario was created',
      },
      {
        kind: 'plan-schema-version',
        path: '/schemaVersion',
        message: 'patch targets plan schema 6',
      },
    ]);
  });

  it.each([
    [set('/assumptions/heirTaxByClass/hsa', 30), 'absent object'],
    [set('/household/state/name', 'Ohio'), 'non-object'],
    [set('/assumptions/ssHaircut/pct', 3), 'non-object'],
  ])('cannot write below what holds no members: %j', (operation, obstacle) => {
    const { path } = operation;
    // The messages say "an absent object" but "a non-object", so the article is corrected for the
    // second kind.
    const message = `path "${path}" traverses an ${obstacle}`.replace('an non', 'a non');
    expect(conflictsOf([operation])).toEqual([{ kind: 'invalid-path', path, message }]);
  });

  // Both operations can be carried out, but parsing undoes them: the schema drops the unknown
  // `nickname`, and fills in an empty list for the removed `careEvents`.
  it.each([
    [set('/household/nickname', 'Us'), { present: true, value: 'Us' }, absent],
    [remove('/careEvents', []), absent, { present: true, value: [] }],
  ])('is refused where the plan would not hold what it says: %j', (operation, expected, actual) => {
    const { path } = operation;
    const message = `operation at "${path}" is not preserved by the plan schema`;
    expect(conflictsOf([operation])).toEqual([
      { kind: 'invalid-path', path, expected, actual, message },
    ]);
  });

  it('is refused with the issues of the plan that it makes', () => {
    // The operation fits the plan, so no conflict is listed, and the issue comes from parsing the
    // result.
    const result = mutateOperations(plan, samplePatch([set('/household/state', 'Ohio', 'KY')]));
    expect(result).toEqual({
      ok: false,
      issues: [expect.stringMatching(/^household.state: /)],
      conflicts: [],
    });
  });

  it('does not undo what the household asserts', () => {
    const evidence = { evidenceId: '1', provenance: { source: 'manual' } } as const;
    // These facts refer to the account `ira`, which the patch below removes.
    const asserting: Plan = {
      ...plan,
      retirementActionEligibilityFacts: {
        iraClassifications: [{ ...evidence, sourceAccountId: 'ira', subtype: 'sep' }],
        sepSimpleActivities: [],
        deductibleIraContributions: [],
      },
    };
    const withoutIra = plan.accounts.filter(({ id }) => id !== 'ira');
    const patch = samplePatch([set('/accounts', withoutIra, plan.accounts)]);
    const message =
      'scenario operations conflict with protected retirement-action eligibility facts';
    // Without the facts the same patch succeeds, which shows that they alone cause the refusal
    // that follows.
    expect(mutateOperations(plan, patch)).toMatchObject({ ok: true });
    expect(mutateOperations(asserting, patch)).toEqual({
      ok: false,
      issues: [message, expect.stringMatching(/^retirementActionEligibilityFacts\./)],
      conflicts: [{ kind: 'value', path: '/retirementActionEligibilityFacts', message }],
    });
  });

  // An invalid plan is an error of the caller, so it is thrown and not returned as a refusal.
  it('throws for a plan that does not parse', () => {
    expect(() => mutateOperations({ ...plan, id: '' }, samplePatch([move]))).toThrow(
      'cannot fingerprint invalid plan: id: ',
    );
  });
});

it('applies a scenario of either kind, and refuses an envelope that cannot be read', () => {
  const household = { ...plan.household, state: 'OH' };
  // `toEqual` allows no further members, so this also checks that `baseSnapshotMatches` is not
  // passed on.
  const moved = { ok: true, plan: { ...plan, household } };
  expect(applyScenarioPatchInput(plan, samplePatch([move]))).toEqual(moved);
  expect(applyScenarioPatchInput(plan, { household: { state: 'OH' } })).toEqual(moved);
  expect(applyScenarioPatchInput(plan, { kind: 42, household: { state: 'OH' } })).toEqual({
    ok: false,
    issues: expect.arrayContaining([expect.stringMatching(/^kind: /)]),
  });
});
