import { type PlanScreening, screenPlanDocument } from '#engine/insights/screenPlan.ts';
import { createWorkerPool, WorkerUnavailableError } from '#planner-ui/plannerWorker/workerPool.ts';
import type { fleetScanQuestions } from '#workers/fleetScan.ts';

const MOST_WORKERS = 8;
/**
 * How long a household may take. The value is a choice, and far more than a plan needs, even with
 * the time to load the engine: an example plan took 0.2 seconds at most.
 */
const FLEET_SCAN_HOUSEHOLD_TIMEOUT_MS = 60_000;

/**
 * Leaves at least one processor core to the window if there are several, so that people can go on
 * working.
 */
export function fleetScanWorkerCount(logicalCores: number): number {
  return Math.max(1, Math.min(MOST_WORKERS, logicalCores - 1));
}

/**
 * The workers of one scan or estimate. A free worker is kept for the next household, because the
 * first plans of a worker are slow.
 */
export class PersistentFleetWorkerPool {
  readonly #workers: Worker[] = [];
  readonly #ask = createWorkerPool<typeof fleetScanQuestions>(() => {
    const worker = createFleetScanWorker();
    this.#workers.push(worker);
    return worker;
  });

  /**
   * Screens a plan in a worker, or in the window if no worker can start. If `signal` aborts or the
   * worker takes too long, rejects and terminates the worker, because nothing else can stop a
   * screening.
   */
  async execute(planJson: string, signal: AbortSignal): Promise<PlanScreening> {
    const tooLate = AbortSignal.timeout(FLEET_SCAN_HOUSEHOLD_TIMEOUT_MS);
    try {
      return await this.#ask('screenPlan', planJson, {
        signal: AbortSignal.any([signal, tooLate]),
      });
    } catch (error) {
      if (!(error instanceof WorkerUnavailableError)) throw error;
      return screenPlanDocument(planJson, new Date());
    }
  }

  terminate(): void {
    for (const worker of this.#workers) worker.terminate();
  }
}

function createFleetScanWorker(): Worker {
  // Written as one expression, or the build would not bundle the worker.
  return new Worker(new URL('../../../workers/fleetScan.ts', import.meta.url), { type: 'module' });
}
