import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/emptyPlan.ts';
import { mergePathResults } from '#engine/montecarlo/monteCarloPaths.ts';
import { dispatchPlannerWorkerRequest } from './dispatch.ts';
import type { PlannerWorkerMessage, PlannerWorkerReply } from './protocol.ts';

const plan = createEmptyPlan({ name: 'Ann', newId: () => 'plan' });
const run = {
  plan,
  startYear: 2026,
  seed: 9,
  model: { type: 'lognormal', inflationMeanPct: 2.5 },
  progressEvery: 2,
} as const;

function repliesTo(message: PlannerWorkerMessage): PlannerWorkerReply[] {
  const replies: PlannerWorkerReply[] = [];
  dispatchPlannerWorkerRequest(message, (reply) => replies.push(reply));
  return replies;
}

function paths(pathCount: number, firstPathIndex = 0) {
  const request = { ...run, kind: 'monteCarlo' as const, pathCount, firstPathIndex };
  const replies = repliesTo({ channel: 'monteCarlo', request });
  const last = replies.at(-1);
  if (last?.type !== 'done') throw new Error('a run of paths ends with them');
  return { replies, run: last.result };
}

test('slices of a run are the paths of the whole', () => {
  const whole = paths(5);
  expect(whole.replies.map(({ type }) => type)).toEqual(['progress', 'progress', 'done']);
  expect(mergePathResults([paths(2).run, paths(3, 2).run])).toEqual(whole.run);
  expect(paths(0).run).toEqual({ startYear: 2026, endYear: 2026, paths: [] });
});

test('what cannot be answered is told, once', () => {
  const ofBrokenMarket = repliesTo({
    channel: 'monteCarlo',
    request: { ...run, kind: 'frontiers', pathCount: 1, model: { type: 'tea leaves' } as never },
  });
  expect(ofBrokenMarket).toEqual([
    { type: 'error', message: expect.stringContaining('tea leaves') },
  ]);
  expect(repliesTo({ channel: 'import', request: {} } as never)).toEqual([
    { type: 'error', message: 'Unknown planner worker channel: import' },
  ]);
  const broken = { ...plan, expenses: { ...plan.expenses, baseAnnual: 1e307 } };
  const comparison = { baseline: plan, proposal: broken, startYear: 2026 };
  expect(repliesTo({ channel: 'scenarioComparison', request: comparison })).toEqual([
    {
      type: 'error',
      message: expect.any(String),
      refusal: { kind: 'non-finite-figure', role: 'proposal' },
    },
  ]);
});

test('a spending answer carries the figures of the life that it allows', () => {
  const cash = {
    id: 'cash',
    type: 'cash',
    name: 'Savings',
    ownerPersonId: null,
    annualReturnPct: 0,
    balance: 900_000,
    annualContribution: 0,
  } as const;
  const [reply] = repliesTo({
    channel: 'spendingSolve',
    request: { plan: { ...plan, accounts: [cash] }, startYear: 2026 },
  });
  if (reply?.type !== 'spendingSolveDone') throw new Error('no answer');
  const { maxBaseAnnual, evidence, estateFloorTodayDollars, simulationCount } = reply.result;
  expect(estateFloorTodayDollars).toBe(0);
  expect(simulationCount).toBeLessThanOrEqual(25);
  expect(maxBaseAnnual).toBeGreaterThan(0);
  expect(evidence?.depletionYear).toBe(null);
  expect(evidence?.endingAfterTaxEstateTodayDollars).toBeLessThan(
    evidence?.endingAfterTaxEstate ?? 0,
  );
});
