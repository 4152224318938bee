import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import { RETIRED_HOUSEHOLDS } from '#engine/projection/testing/retiredHouseholds.ts';
import { applyOptimizeRecommendation } from './applyRecommendation.ts';

const conversions = [{ year: 2027, amount: 10_000 }];
const nowIso = '2026-05-04T03:02:01.000Z';

function applied(changes: Partial<Parameters<typeof applyOptimizeRecommendation>[1]>): Plan {
  const copy = structuredClone(RETIRED_HOUSEHOLDS.single);
  const recommendation = { claimAge: null, conversions, mode: 'optimized', nowIso } as const;
  applyOptimizeRecommendation(copy, { ...recommendation, ...changes });
  return copy;
}

test('amounts are marked as the optimizer’s until somebody takes them over', () => {
  expect(applied({}).strategies.rothConversion).toEqual({
    mode: 'optimized',
    conversions,
    optimizedAtIso: nowIso,
  });
  expect(applied({ mode: 'manual' }).strategies.rothConversion).toEqual({
    mode: 'manual',
    conversions,
  });
});

test('other claim ages alone leave the conversions as they are', () => {
  const claimAge = { winningClaimPatch: { incomes: [] } };
  expect(applied({ claimAge, conversions: [] })).toEqual({
    ...RETIRED_HOUSEHOLDS.single,
    incomes: [],
  });
});
