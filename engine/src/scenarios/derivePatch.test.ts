import { describe, expect, it } from 'vitest';
import type { Plan } from '../model/planSchema.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { applyScenarioPatchDocument } from './applyOperations.ts';
import { createScenarioPatch, scenarioChangesNothing } from './derivePatch.ts';
import { scenarioPlanSnapshotHash } from './planSnapshotHash.ts';
import { remove, set } from './testing/samplePatch.ts';

const metadata = {
  title: 'A variant',
  createdAtIso: '2026-07-01T12:00:00.000Z',
  actor: { kind: 'advisor', id: 'a' },
} as const;

const plan: Plan = { ...samplePlan(), incomeFloor: { ladders: [] } };
const { incomeFloor, ...withoutFloor } = plan;
const { household, assumptions, accounts, strategies } = plan;
const richer = accounts.map((account) =>
  account.type === 'cash' ? { ...account, balance: 5 } : account,
);

describe('the patch between two plans', () => {
  it.each<[string, unknown, object[]]>([
    ['nothing', structuredClone(plan), []],
    ['a balance', { ...plan, accounts: richer }, [set('/accounts', richer, accounts)]],
    ['the income floor', withoutFloor, [remove('/incomeFloor', incomeFloor)]],
    [
      'members of several sections',
      {
        ...plan,
        strategies: { ...strategies, rothConversion: { mode: 'none' }, qcdAnnual: 100 },
        assumptions: { ...assumptions, heirTaxByClass: { hsa: 30 } },
        household: {
          ...household,
          stateMoves: [{ fromYear: 2030, fromMonth: 1, state: 'OH' }],
          state: 'IN',
        },
      },
      [
        set('/assumptions/heirTaxByClass', { hsa: 30 }),
        set('/household/state', 'IN', 'KY'),
        set('/household/stateMoves', [{ fromYear: 2030, fromMonth: 1, state: 'OH' }], []),
        set('/strategies/qcdAnnual', 100, 0),
      ],
    ],
  ])('changes %s', (_, edited, operations) => {
    const creation = createScenarioPatch(plan, edited, metadata);
    expect(creation).toEqual({
      ok: true,
      patch: {
        kind: 'corvanta.scenario-patch',
        version: 1,
        base: {
          planId: plan.id,
          planSchemaVersion: 7,
          snapshotHash: scenarioPlanSnapshotHash(plan),
        },
        rationale: null,
        ...metadata,
        operations,
      },
    });
    expect(creation.ok && applyScenarioPatchDocument(plan, creation.patch)).toEqual({
      ok: true,
      baseSnapshotMatches: true,
      plan: edited,
    });
  });

  it('names the side of what is wrong with a plan', () => {
    const creation = createScenarioPatch({ ...plan, id: '' }, { ...plan, name: '' }, metadata);
    expect(creation).toEqual({
      ok: false,
      issues: [expect.stringMatching(/^base: id: /), expect.stringMatching(/^edited: name: /)],
    });
  });

  it('is refused between different plans', () => {
    const other = { ...plan, scenarios: [{ id: 's', name: 's', patch: {} }], name: 'Other' };
    expect(createScenarioPatch(plan, other, metadata)).toEqual({
      ok: false,
      issues: ['protected field "name" differs', 'protected field "scenarios" differs'],
    });
  });

  it('is refused where it would lose the only change', () => {
    const unknown = {
      state: 'unknown',
      amount: null,
      provenance: { sourceKind: 'unresolvedSource', acquisition: 'manual' },
    };
    const abroad = {
      year: 2026,
      foreignExclusionAddback: unknown,
      niitSection911A1NetAddback: unknown,
    };
    const edited = { ...plan, annualFederalTaxFacts: { foreignIncomeAdjustments: [abroad] } };
    expect(createScenarioPatch(plan, edited, metadata)).toEqual({
      ok: false,
      issues: [expect.stringMatching(/^Only recorded facts were changed/)],
    });
    const richerToo = createScenarioPatch(plan, { ...edited, accounts: richer }, metadata);
    expect(richerToo.ok && richerToo.patch.operations).toHaveLength(1);
  });

  it('is refused without a title', () => {
    const creation = createScenarioPatch(plan, plan, { ...metadata, title: '' });
    expect(creation).toEqual({ ok: false, issues: [expect.stringMatching(/^title: /)] });
  });
});

it.each<[string, Partial<Plan>, boolean]>([
  ['what tells plans apart', { name: 'Other', updatedAtIso: 'later', origin: 'example' }, true],
  ['the state', { household: { ...household, state: 'IN' } }, false],
  ['the order of accounts', { accounts: accounts.toReversed() }, false],
  ['no ladders', { incomeFloor: { ladders: [] } }, true],
])('a variant with another %s changes nothing: %s', (_, change, expected) => {
  expect(scenarioChangesNothing(plan, { ...plan, ...change })).toBe(expected);
});
