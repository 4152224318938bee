import { expect, test } from 'vitest';
import { buildLognormalModelConfigForPlan } from '#engine/montecarlo/lognormalMarketOfPlan.ts';
import { EXAMPLE_PLANS } from '../examples/examplePlans.ts';
import { runMonteCarlo, slicesOf } from './monteCarloClient.ts';
import { runScenarioComparison, runSpendingSolve } from './plannerClients.ts';
import { runWorkerRequest, WorkerUnavailableError } from './workerRequest.ts';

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

test('a question can be withdrawn, and its worker ends', async () => {
  const withdrawn = new AbortController();
  const progress: number[] = [];
  const answer = runScenarioComparison(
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
  await expect(answer).rejects.toThrow('no longer wanted');
  expect(progress).toEqual([1]);
});

test('an answer, an error and a window without workers are told apart', async () => {
  const { maxBaseAnnual } = await runSpendingSolve({ plan, startYear: 2026, maxSimulations: 6 });
  expect(maxBaseAnnual).toBeGreaterThan(0);
  const broken = { ...settings, model: { type: 'tea leaves' } as never };
  await expect(runMonteCarlo(broken, { workerCount: 3 })).rejects.toThrow('tea leaves');
  const message = { channel: 'spendingSolve', request: { plan, startYear: 2026 } } as const;
  const without = runWorkerRequest({
    message,
    answer: 'spendingSolveDone',
    errorLabel: '',
    createWorker: () => {
      throw new WorkerUnavailableError(null);
    },
  });
  await expect(without).rejects.toThrow(WorkerUnavailableError);
});
