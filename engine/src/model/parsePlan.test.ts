/*
 * Checks what `parsePlan` returns for sound plans and for refused ones. Sound input gets its
 * lacking members filled in and is itself left unchanged. Refused input gets a list of issues,
 * each starting with its path, and very deep or very long input must end in an ordinary result and
 * not in a thrown error.
 */
import { describe, expect, it } from 'vitest';
import type { JsonRecord } from '../foundation/jsonValues.ts';
import { createEmptyPlan } from './emptyPlan.ts';
import { parsePlan } from './parsePlan.ts';
import { changedPlan, issuesOf } from './testing/changedPlan.ts';

describe('a plan that is sound', () => {
  it('gets the members that it lacks, at their places', () => {
    const plan = createEmptyPlan();
    // The members named here are the ones taken out; `given` is the plan without them.
    const {
      origin,
      insurance,
      careEvents,
      annualFederalTaxFacts,
      stateTaxFacts,
      inheritedRothTaxCharacterPools,
      employerElectiveDeferralHistory,
      ...given
    } = plan;
    // A member that the plan does not know is dropped and does not cause a refusal.
    const stored = { ...given, notes: 'dropped' };
    const text = JSON.stringify(stored);
    const parse = parsePlan(stored);
    // Comparing the text also checks the order of the members, which `toEqual` would ignore.
    expect(JSON.stringify(parse)).toBe(JSON.stringify({ ok: true, plan }));
    expect(JSON.stringify(stored)).toBe(text);
  });

  it('may hold scenarios of whatever shape and depth', () => {
    let patch: JsonRecord = {};
    // Deep enough to overflow the stack of code that calls itself once per level.
    for (let depth = 0; depth < 100_000; depth += 1) patch = { deeper: [patch] };
    const parse = parsePlan(changedPlan({ scenarios: [{ id: 'deep', name: 'Deep', patch }] }));
    // `toBe` compares identity, so it shows that the patch was not copied and does not walk its
    // depth.
    expect(parse.ok && parse.plan.scenarios[0]?.patch['deeper']).toBe(patch['deeper']);
  });
});

describe('a plan that is refused', () => {
  it.each([6, 8, '7'])('is of version %j', (schemaVersion) => {
    expect(issuesOf({ schemaVersion })).toEqual(['schemaVersion: Invalid input: expected 7']);
  });

  it('is told where it is wrong, first by itself and then as a whole', () => {
    const changes = {
      household: { people: { ben: { dob: '1962-12-3' } } },
      expenses: { requiredAnnual: 60_001 },
      assumptions: { inflationPct: 1000 },
    };
    // A malformed date and a number out of range still have the right types, so the rule across
    // fields runs too and its issue comes last.
    expect(issuesOf(changes)).toEqual([
      'household.people.1.dob: expected YYYY-MM-DD',
      'assumptions.inflationPct: Too big: expected number to be <1000',
      'expenses.requiredAnnual: required annual spending cannot exceed baseline (target) annual spending',
    ]);
  });

  it('is not judged as a whole where some of it has the wrong shape', () => {
    // The same excess spending as above, but the text `'2'` is of the wrong type, so the rule
    // across fields does not run and one issue remains.
    const changes = { expenses: { requiredAnnual: 60_001 }, assumptions: { inflationPct: '2' } };
    expect(issuesOf(changes)).toEqual([
      'assumptions.inflationPct: Invalid input: expected number, received string',
    ]);
  });

  it.each([[[]], [null], ['text']])('has %j for a scenario’s patch', (patch) => {
    expect(issuesOf({ scenarios: [{ id: 'a', name: 'A', patch }] })).toEqual([
      expect.stringMatching(/^scenarios\.0\.patch: Invalid input: expected record/),
    ]);
  });

  it('may be any JSON value', () => {
    let deep: unknown = null;
    for (let depth = 0; depth < 100_000; depth += 1) deep = [deep];
    // Each null can raise its own issue, and that many may be too many to pass as arguments of one
    // call.
    const wrongRows = Array.from({ length: 200_000 }, () => null);
    const plans = [deep, wrongRows].map((accounts) => changedPlan({ accounts }));
    for (const value of [null, 0, '', [], {}, deep, ...plans]) {
      expect(parsePlan(value)).toEqual({
        ok: false,
        issues: expect.arrayContaining([expect.any(String)]),
      });
    }
  });
});
