import { type PlanScreening, screenPlanDocument } from '#engine/insights/screenPlan.ts';
import { createWorkerPool, WorkerUnavailableError } from '#planner-ui/plannerWorker/workerPool.ts';
import type { fleetScanQuestions } from '#workers/fleetScan.ts';

const MOST_WORKERS = 8;
/** Loading the engine counts, and a machine that is busy. No plan takes a second. */
const FLEET_SCAN_HOUSEHOLD_TIMEOUT_MS = 60_000;

/** The window keeps a processor for itself, so that one goes on working meanwhile. */
export function fleetScanWorkerCount(logicalCores: number): number {
  return Math.max(1, Math.min(MOST_WORKERS, logicalCores - 1));
}

/** The workers of one scan. What the first household has warmed up serves all others. */
export class PersistentFleetWorkerPool {
  readonly #workers: Worker[] = [];
  readonly #ask = createWorkerPool<typeof fleetScanQuestions>(() => {
    const worker = createFleetScanWorker();
    this.#workers.push(worker);
    return worker;
  });

  /** Fails where the signal fires first, or after too long: only the end of its worker ends a screening. */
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
