import { mergePathResults } from '#engine/montecarlo/monteCarloPaths.ts';
import {
  aggregateMonteCarlo,
  type MonteCarloSummary,
} from '#engine/montecarlo/monteCarloSummary.ts';
import type { PathsRequest } from '#workers/planner/protocol.ts';
import { runWorkerRequest } from './workerRequest.ts';

/** What a run of random markets is determined by. */
export type MonteCarloSettings = Omit<PathsRequest, 'firstPathIndex' | 'progressEvery'>;

export interface MonteCarloClientOptions {
  readonly workerCount?: number;
  readonly onProgress?: (done: number, total: number) => void;
  readonly signal?: AbortSignal;
}

/** Runs random markets on as many workers as the machine has room for. Their number changes no figure. */
export async function runMonteCarlo(
  settings: MonteCarloSettings,
  { workerCount = defaultWorkerCount(), onProgress, signal }: MonteCarloClientOptions = {},
): Promise<MonteCarloSummary> {
  const { pathCount: total } = settings;
  const slices = slicesOf(total, workerCount);
  const done = slices.map(() => 0);
  const failed = new AbortController();
  const progressEvery = Math.max(1, Math.floor(total / 100));
  const runSlice = (slice: Pick<PathsRequest, 'firstPathIndex' | 'pathCount'>, place: number) =>
    runWorkerRequest({
      message: {
        channel: 'monteCarlo',
        request: { ...settings, ...slice, kind: 'monteCarlo', progressEvery },
      },
      answer: 'done',
      errorLabel: 'Monte Carlo worker failed',
      signal: signal ? AbortSignal.any([signal, failed.signal]) : failed.signal,
      onProgress: (completed) => {
        done[place] = completed;
        onProgress?.(
          done.reduce((sum, count) => sum + count, 0),
          total,
        );
      },
    });
  try {
    const runs = await Promise.all(slices.map(runSlice));
    onProgress?.(total, total);
    return aggregateMonteCarlo(mergePathResults(runs));
  } catch (error) {
    failed.abort();
    throw error;
  }
}

/** The window keeps a processor for itself. */
const defaultWorkerCount = (): number =>
  Math.min(8, Math.max(1, navigator.hardwareConcurrency - 1));

export function slicesOf(total: number, workerCount: number) {
  const count = Math.max(1, Math.min(workerCount, total));
  const [even, over] = [Math.floor(total / count), total % count];
  return Array.from({ length: count }, (_, place) => ({
    firstPathIndex: place * even + Math.min(place, over),
    pathCount: even + (place < over ? 1 : 0),
  }));
}
