import type { plannerQuestions } from '#workers/planner/questions.ts';
import { createWorkerPool } from './workerPool.ts';

/** Runs long calculations in workers, so that the window responds to input meanwhile. */
export const askPlanner = createWorkerPool<typeof plannerQuestions>(spawnPlannerWorker, {
  // Random markets use up to eight workers. Beside them, a meeting runs one comparison and two
  // searches for the possible spending.
  mostIdle: 11,
});

export function spawnPlannerWorker(): Worker {
  // The build only bundles the worker if this is a single expression.
  return new Worker(new URL('../../workers/plannerWorker.ts', import.meta.url), { type: 'module' });
}
