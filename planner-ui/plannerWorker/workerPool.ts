import { WorkerRefusalError } from '#engine/compare/engineRefusal.ts';
import type { Asked, Questions, Reply } from '#workers/answerQuestions.ts';

export const WORKER_UNAVAILABLE_MESSAGE =
  'This window could not start a background calculation, so there is no answer here. Closing and reopening the planner may help.';

/** Thrown if no worker can be started. Some callers then calculate in the window itself. */
export class WorkerUnavailableError extends Error {
  override readonly name = 'WorkerUnavailableError';

  constructor(cause: unknown) {
    super(WORKER_UNAVAILABLE_MESSAGE, { cause });
  }
}

interface PoolOptions {
  /**
   * How many idle workers are kept for later questions. An idle planner worker takes some 25 MB.
   */
  readonly mostIdle?: number;
}

export interface AskOptions {
  readonly onProgress?: (completed: number) => void;
  /** Aborts the question. */
  readonly signal?: AbortSignal | undefined;
  /** The error message if the worker fails without one. */
  readonly errorLabel?: string;
}

/**
 * Creates a function that sends each question to a worker of its own. Up to `mostIdle` workers are
 * kept for later questions, which then start sooner. An aborted question ends its worker, because
 * nothing else can interrupt a calculation.
 */
export function createWorkerPool<Table extends Questions>(
  startWorker: () => Worker,
  { mostIdle = 8 }: PoolOptions = {},
) {
  const idle: Worker[] = [];
  return async function ask<Name extends keyof Table & string>(
    name: Name,
    question: Parameters<Table[Name]>[0],
    { onProgress, signal, errorLabel = 'Worker failed' }: AskOptions = {},
  ): Promise<Awaited<ReturnType<Table[Name]>>> {
    signal?.throwIfAborted();
    const worker = idle.pop() ?? start(startWorker);
    const { promise, resolve, reject } = Promise.withResolvers<Awaited<ReturnType<Table[Name]>>>();
    const settled = new AbortController();
    const untilSettled = { signal: settled.signal };
    let isFree = false;
    const take = (reply: Reply) => {
      if (reply.kind === 'progress') {
        onProgress?.(reply.completed);
        return;
      }
      isFree = true;
      if (reply.kind === 'answer') resolve(reply.answer as Awaited<ReturnType<Table[Name]>>);
      else reject(errorOf(reply));
    };
    worker.addEventListener('message', ({ data }) => take(data), untilSettled);
    worker.addEventListener(
      'error',
      ({ message }) => reject(new Error(message || errorLabel)),
      untilSettled,
    );
    signal?.addEventListener('abort', () => reject(signal.reason), untilSettled);
    try {
      worker.postMessage({ name, question } satisfies Asked);
      const answer = await promise;
      signal?.throwIfAborted();
      return answer;
    } finally {
      settled.abort();
      if (isFree && idle.length < mostIdle) idle.push(worker);
      else worker.terminate();
    }
  };
}

function start(startWorker: () => Worker): Worker {
  try {
    return startWorker();
  } catch (error) {
    throw new WorkerUnavailableError(error);
  }
}

function errorOf({ message, refusal }: Extract<Reply, { readonly kind: 'error' }>): Error {
  return refusal ? new WorkerRefusalError(message, refusal) : new Error(message);
}
