/*
 * Tests the planner's questions without starting a worker. Most go through `answerQuestion`, with
 * an array collecting the replies that would otherwise be posted; the spending solve is called
 * directly. The cases cover slices of a run, questions that fail and the figures of a spending
 * answer.
 */
import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/emptyPlan.ts';
import { mergePathResults } from '#engine/montecarlo/monteCarloPaths.ts';
import type { MonteCarloRun } from '#engine/montecarlo/monteCarloRecords.ts';
import { answerQuestion, type Reply } from '../answerQuestions.ts';
import { plannerQuestions } from './questions.ts';

const plan = createEmptyPlan({ name: 'Ann', newId: () => 'plan' });
const run = {
  plan,
  startYear: 2026,
  seed: 9,
  model: { type: 'lognormal', inflationMeanPct: 2.5 },
} as const;

async function repliesTo(name: keyof typeof plannerQuestions, question: unknown) {
  const replies: Reply[] = [];
  await answerQuestion(plannerQuestions, { name, question }, (reply) => replies.push(reply));
  return replies;
}

/**
 * Reads only the first reply, so a progress reply ahead of the answer would make this throw.
 */
async function paths(pathCount: number, firstPathIndex = 0) {
  const [reply] = await repliesTo('monteCarlo', { ...run, pathCount, firstPathIndex });
  if (reply?.kind !== 'answer') throw new Error('no answer');
  return reply.answer as MonteCarloRun;
}

test('slices of a run are the paths of the whole', async () => {
  // Paths 0 and 1 merged with paths 2 to 4 must equal one run of 0 to 4, so a path may depend on
  // its index but not on its slice.
  expect(mergePathResults([await paths(2), await paths(3, 2)])).toEqual(await paths(5));
  // A slice without paths still gives a result, which ends in its start year.
  expect(await paths(0)).toEqual({ startYear: 2026, endYear: 2026, paths: [] });
});

test('what cannot be answered is told, once', async () => {
  const model = { type: 'tea leaves' };
  expect(await repliesTo('spendingFrontier', { ...run, pathCount: 1, model })).toEqual([
    { kind: 'error', message: expect.stringContaining('tea leaves') },
  ]);
  // The cast lets a name through that the table lacks.
  expect(await repliesTo('import' as never, {})).toEqual([
    { kind: 'error', message: 'Unknown planner worker channel: import' },
  ]);
  // The amount is itself finite, but large enough for the comparison to meet a figure that is not.
  const proposal = { ...plan, expenses: { ...plan.expenses, baseAnnual: 1e307 } };
  const comparison = { baseline: plan, proposal, startYear: 2026 };
  expect(await repliesTo('scenarioComparison', comparison)).toEqual([
    {
      kind: 'error',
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
  const { maxBaseAnnual, evidence, estateFloorTodayDollars, simulationCount } =
    plannerQuestions.spendingSolve({ plan: { ...plan, accounts: [cash] }, startYear: 2026 });
  expect(estateFloorTodayDollars).toBe(0);
  expect(simulationCount).toBeLessThanOrEqual(25);
  expect(maxBaseAnnual).toBeGreaterThan(0);
  // Missing evidence would give undefined and fail here, so this also shows that a feasible level
  // was found.
  expect(evidence?.depletionYear).toBe(null);
  expect(evidence?.endingAfterTaxEstateTodayDollars).toBeLessThan(
    evidence?.endingAfterTaxEstate ?? 0,
  );
});
