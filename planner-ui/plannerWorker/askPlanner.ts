import type { plannerQuestions } from '#workers/planner/questions.ts';
import { createWorkerPool } from './workerPool.ts';

/** Asks what takes longer than a keystroke. */
export const askPlanner = createWorkerPool<typeof plannerQuestions>(spawnPlannerWorker, {
  // Random markets take up to eight. A meeting asks three more questions beside them, for each card.
  mostIdle: 11,
});

export function spawnPlannerWorker(): Worker {
  // Written as one expression, or the build would not bundle the worker.
  return new Worker(new URL('../../workers/plannerWorker.ts', import.meta.url), { type: 'module' });
}
