/*
 * Checks what a partial plan does when it is laid over a whole one: which members it merges,
 * replaces or deletes, and which stay the plan's own. Most cases go through
 * applyLegacyScenarioPatch, which merges, puts back the members that the plan owns, and only then
 * parses the result. The last test calls deepMerge directly, so no schema is involved there.
 */
import { describe, expect, it } from 'vitest';
import type { JsonRecord } from '../foundation/jsonValues.ts';
import type { Plan } from '../model/planSchema.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { applyLegacyScenarioPatch, deepMerge } from './legacyOverride.ts';
import { nested } from './testing/samplePatch.ts';

/**
 * The income floor gives a patch something to take away. The undefined member inside the scenario
 * must survive, because the plan's own scenarios are put back after the merge.
 */
const plan: Plan = {
  ...samplePlan(),
  incomeFloor: { ladders: [] },
  scenarios: [{ id: 's', name: 's', patch: { incomeFloor: undefined } }],
};
const { household, accounts, incomeFloor, ...rest } = plan;

describe('a partial plan as a scenario', () => {
  // The third entry of a row holds the members expected to differ from the plan, so an empty one
  // means that the patch had no effect.
  it.each<[string, JsonRecord, object]>([
    [
      'merges records',
      { household: { state: 'OH' } },
      { household: { ...household, state: 'OH' } },
    ],
    ['replaces lists', { accounts: accounts.slice(1) }, { accounts: accounts.slice(1) }],
    [
      'adds records',
      { assumptions: { heirTaxByClass: { hsa: 1 } } },
      { assumptions: { ...plan.assumptions, heirTaxByClass: { hsa: 1 } } },
    ],
    ['may change the name', { name: 'Other' }, { name: 'Other' }],
    [
      'leaves the plan its identity and facts',
      {
        schemaVersion: 3,
        id: 'other',
        scenarios: [],
        annualFederalTaxFacts: 1,
        retirementActionEligibilityFacts: 1,
        retirementActionAnnualTaxFacts: 1,
      },
      {},
    ],
    [
      'reaches into no prototype',
      JSON.parse('{"__proto__":{"state":1},"household":{"constructor":{}}}'),
      {},
    ],
  ])('%s', (_, patch, changed) => {
    expect(applyLegacyScenarioPatch(plan, patch)).toEqual({
      ok: true,
      plan: { ...plan, ...changed },
    });
    // JSON.parse makes __proto__ an own member, so the merge really meets that name. Following it
    // would add state to the prototype that all plain objects share.
    expect(Object.keys(Object.prototype)).toEqual([]);
  });

  it('takes away what it gives no value', () => {
    const patch = { incomeFloor: undefined, accounts: [{ ...accounts[0], allocation: undefined }] };
    // Strict equality is needed to tell an absent member from an undefined one.
    expect(applyLegacyScenarioPatch(plan, patch)).toStrictEqual({
      ok: true,
      plan: { ...rest, household, accounts: [accounts[0]] },
    });
    expect(applyLegacyScenarioPatch(plan, { household: { state: undefined } })).toEqual({
      ok: false,
      issues: [expect.stringMatching(/^household.state: Invalid input: expected string/)],
    });
  });

  it('is blamed for the shared ids that it brings, and only for those', () => {
    const renamed = (ids: Readonly<Record<string, string>>): Plan => ({
      ...plan,
      accounts: accounts.map((account) => ({ ...account, id: ids[account.id] ?? account.id })),
    });
    // In the variant, rows 0 and 8 share the id home, and rows 4 and 9 share mortgage.
    const variant = renamed({ savings: 'home', roth: 'mortgage' });
    const blame = ' (this scenario introduces the shared id)';
    const rowsWithBlame = (base: Plan) => {
      const result = applyLegacyScenarioPatch(base, { accounts: variant.accounts });
      const issues = result.ok ? [] : result.issues;
      return issues.map((issue) => [issue.split('.id: ')[0], issue.endsWith(blame)]);
    };
    expect(rowsWithBlame(plan)).toEqual([
      ['accounts.0', true],
      ['accounts.8', true],
      ['accounts.4', true],
      ['accounts.9', true],
    ]);
    // This base already has home twice, so the patch is blamed for mortgage alone.
    expect(rowsWithBlame(renamed({ savings: 'home' }))).toEqual([
      ['accounts.0', false],
      ['accounts.8', false],
      ['accounts.4', true],
      ['accounts.9', true],
    ]);
  });

  it('may nest without limit', () => {
    // Recursion over this many levels would overflow the stack. The plan comes back unchanged
    // because parsing drops members that the schema does not know.
    const patch = { household: nested(100_000, undefined), notes: nested(100_000, 1) };
    expect(applyLegacyScenarioPatch(plan, patch)).toEqual({ ok: true, plan });
  });
});

it('merges only records with records', () => {
  // Null replaces c like any other value, whereas undefined would delete it.
  expect(deepMerge({ a: [1], b: { c: 1, d: 2 } }, { a: [2], b: { c: null }, e: 3 })).toEqual({
    a: [2],
    b: { c: null, d: 2 },
    e: 3,
  });
  expect(deepMerge({ a: 1 }, [2])).toEqual([2]);
  expect(deepMerge([1], { a: 2 })).toEqual({ a: 2 });
});
