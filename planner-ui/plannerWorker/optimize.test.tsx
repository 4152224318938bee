import { expect, test } from 'vitest';
import { RETIRED_HOUSEHOLDS } from '#engine/projection/testing/retiredHouseholds.ts';
import type { plannerQuestions } from '#workers/planner/questions.ts';
import { spawnPlannerWorker } from './askPlanner.ts';
import { createWorkerPool } from './workerPool.ts';

const question = { plan: RETIRED_HOUSEHOLDS.single, startYear: 2026 };

test('the optimizer answers from a worker, and its worker ends with a withdrawn question', async () => {
  let ended = 0;
  const ask = createWorkerPool<typeof plannerQuestions>(() => {
    const worker = spawnPlannerWorker();
    const terminate = worker.terminate.bind(worker);
    worker.terminate = () => {
      ended += 1;
      terminate();
    };
    return worker;
  });
  const { schedule, tournament } = await ask('optimize', {
    ...question,
    searchSimulationBudget: 0,
  });
  expect(schedule.status).toBe('optimal');
  expect(tournament.winnerSource).toBe('candidate');

  const withdrawn = new AbortController();
  const answer = ask('optimize', question, { signal: withdrawn.signal });
  setTimeout(() => withdrawn.abort(new Error('the plan has changed')), 100);
  await expect(answer).rejects.toThrow('the plan has changed');
  expect(ended).toBe(1);
});
