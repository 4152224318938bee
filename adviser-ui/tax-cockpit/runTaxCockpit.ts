import {
  computeTaxCockpit,
  type TaxCockpitRequest,
  type TaxCockpitResult,
} from '#engine/compare/taxStrategy/cockpit.ts';
import { createWorkerPool, WorkerUnavailableError } from '#planner-ui/plannerWorker/workerPool.ts';
import type { cockpitQuestions } from '#workers/cockpitComparison.ts';

interface CockpitRunOptions {
  /** Aborts the request. */
  readonly signal?: AbortSignal;
  readonly createWorker?: () => Worker;
}

/** Compares two plans in a worker of its own. If no worker can start, the window does it itself. */
export async function runTaxCockpit(
  request: TaxCockpitRequest,
  { signal, createWorker = startCockpitWorker }: CockpitRunOptions = {},
): Promise<TaxCockpitResult> {
  const ask = createWorkerPool<typeof cockpitQuestions>(createWorker, { mostIdle: 0 });
  try {
    return await ask('taxCockpit', request, {
      signal,
      errorLabel: 'Tax cockpit worker failed',
    });
  } catch (error) {
    if (signal?.aborted) {
      throw new DOMException('Tax cockpit computation was aborted.', 'AbortError');
    }
    if (error instanceof WorkerUnavailableError) return computeTaxCockpit(request);
    throw error;
  }
}

function startCockpitWorker(): Worker {
  // Written as one expression, or the build would not bundle the worker.
  return new Worker(new URL('../../workers/cockpitComparison.ts', import.meta.url), {
    type: 'module',
  });
}
