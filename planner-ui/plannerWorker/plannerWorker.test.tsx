import { expect, test } from 'vitest';
import { buildLognormalModelConfigForPlan } from '#engine/markets/lognormalMarketOfPlan.ts';
import type { MonteCarloRun } from '#engine/montecarlo/monteCarloRecords.ts';
import type { Questions } from '#workers/answerQuestions.ts';
import type { plannerQuestions } from '#workers/planner/questions.ts';
import { EXAMPLE_PLANS } from '../examples/examplePlans.ts';
import { askPlanner, spawnPlannerWorker } from './askPlanner.ts';
import { runMonteCarlo, slicesOf } from './monteCarloClient.ts';
import { createWorkerPool, WorkerUnavailableError } from './workerPool.ts';

const [example] = EXAMPLE_PLANS;
if (example === undefined) throw new Error('there is an example');
const plan = example.build();
const settings = {
  plan,
  startYear: 2026,
  seed: 5,
  pathCount: 30,
  model: buildLognormalModelConfigForPlan(plan, 12),
};

test('a run comes to the same however many workers share it', async () => {
  const progress: number[] = [];
  const [alone, three] = await Promise.all([
    runMonteCarlo(settings, { workerCount: 1 }),
    runMonteCarlo(settings, { workerCount: 3, onProgress: (done) => progress.push(done) }),
  ]);
  expect(alone.pathCount).toBe(30);
  expect(three).toEqual(alone);
  expect(progress).toEqual(progress.toSorted((a, b) => a - b));
  expect(progress.at(-1)).toBe(30);
});

test.each([
  [10, 3, [4, 3, 3]],
  [3, 8, [1, 1, 1]],
  [0, 4, [0]],
])('%d paths on %d workers are slices of %j', (total, workers, sizes) => {
  const slices = slicesOf(total, workers);
  expect(slices.map(({ pathCount }) => pathCount)).toEqual(sizes);
  const ends = slices.map(({ firstPathIndex, pathCount }) => firstPathIndex + pathCount);
  expect(slices.map(({ firstPathIndex }) => firstPathIndex)).toEqual([0, ...ends.slice(0, -1)]);
});

test('a worker that has answered answers again, and one whose question is withdrawn ends', async () => {
  const workers: Worker[] = [];
  const ask = createWorkerPool<typeof plannerQuestions>(() => {
    const worker = spawnPlannerWorker();
    workers.push(worker);
    return worker;
  });
  const solve = () => ask('spendingSolve', { plan, startYear: 2026, maxSimulations: 6 });
  const answer = await solve();
  expect(answer.maxBaseAnnual).toBeGreaterThan(0);
  // An error in a calculation does not end its worker.
  const broken = { ...settings, model: { type: 'tea leaves' } as never };
  await expect(ask('spendingFrontier', broken)).rejects.toThrow('tea leaves');
  expect(workers).toHaveLength(1);

  const withdrawn = new AbortController();
  const progress: number[] = [];
  const comparison = ask(
    'scenarioComparison',
    {
      baseline: plan,
      proposal: plan,
      startYear: 2026,
      stochastic: { model: settings.model, seed: 5, pathCount: 100_000 },
    },
    {
      signal: withdrawn.signal,
      onProgress: (done) => {
        progress.push(done);
        withdrawn.abort(new Error('no longer wanted'));
      },
    },
  );
  await expect(comparison).rejects.toThrow('no longer wanted');
  expect(progress).toEqual([1]);
  expect(await solve()).toEqual(answer);
  expect(workers).toHaveLength(2);
});

test('a run fails with its first slice, and a window without workers says so', async () => {
  const broken = { ...settings, model: { type: 'tea leaves' } as never };
  await expect(runMonteCarlo(broken, { workerCount: 3 })).rejects.toThrow('tea leaves');
  const ask = createWorkerPool<typeof plannerQuestions>(() => {
    throw new Error('blocked');
  });
  await expect(ask('spendingSolve', { plan, startYear: 2026 })).rejects.toThrow(
    WorkerUnavailableError,
  );
});

test('what does not fit the table of questions does not compile', () => {
  const asking = () => [
    // @ts-expect-error: nothing answers it.
    askPlanner('import', { plan }),
    // @ts-expect-error: this request belongs to another question.
    askPlanner('spendingFrontier', { plan, startYear: 2026 }),
    // @ts-expect-error: this answer belongs to another question.
    askPlanner('spendingSolve', { plan, startYear: 2026 }) satisfies Promise<MonteCarloRun>,
  ];
  // @ts-expect-error: a question without a function that answers it.
  const withoutAnswer: Questions = { optimize: undefined };
  expect([asking, withoutAnswer]).toHaveLength(2);
});
