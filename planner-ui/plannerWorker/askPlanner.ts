import type { plannerQuestions } from '#workers/planner/questions.ts';
import { createWorkerPool } from './workerPool.ts';

/** Asks what takes longer than a keystroke. */
export const askPlanner = createWorkerPool<typeof plannerQuestions>(spawnPlannerWorker);

export function spawnPlannerWorker(): Worker {
  // Written as one expression, or the build would not bundle the worker.
  return new Worker(new URL('../../workers/plannerWorker.ts', import.meta.url), { type: 'module' });
}
