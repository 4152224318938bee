import { WorkerRefusalError } from '#engine/projection/compare/engineRefusal.ts';
import type {
  PlannerAnswers,
  PlannerWorkerMessage,
  PlannerWorkerReply,
} from '#workers/planner/protocol.ts';

export const WORKER_UNAVAILABLE_MESSAGE =
  'This window could not start a background calculation, so there is no answer here. Closing and reopening the planner may help.';

/** Running again will not help. */
export class WorkerUnavailableError extends Error {
  override readonly name = 'WorkerUnavailableError';

  constructor(cause: unknown) {
    super(WORKER_UNAVAILABLE_MESSAGE, { cause });
  }
}

export function spawnPlannerWorker(): Worker {
  try {
    // Written as one expression, or the build would not bundle the worker.
    return new Worker(new URL('../../workers/plannerWorker.ts', import.meta.url), {
      type: 'module',
    });
  } catch (error) {
    throw new WorkerUnavailableError(error);
  }
}

export interface WorkerRequestOptions<Type extends keyof PlannerAnswers> {
  readonly message: PlannerWorkerMessage;
  /** The reply that answers the message. */
  readonly answer: Type;
  /** What to say when the worker breaks without a word. */
  readonly errorLabel: string;
  readonly onProgress?: (completed: number) => void;
  readonly signal?: AbortSignal | undefined;
  readonly createWorker?: () => Worker;
}

/** Asks one question of a worker of its own, which ends with the answer or when it is no longer wanted. */
export async function runWorkerRequest<Type extends keyof PlannerAnswers>({
  message,
  answer,
  errorLabel,
  onProgress,
  signal,
  createWorker = spawnPlannerWorker,
}: WorkerRequestOptions<Type>): Promise<PlannerAnswers[Type]> {
  signal?.throwIfAborted();
  const worker = createWorker();
  const { promise, resolve, reject } = Promise.withResolvers<PlannerAnswers[Type]>();
  const settled = new AbortController();
  const untilSettled = { signal: settled.signal };
  const listen = (reply: PlannerWorkerReply) => {
    if (reply.type === 'progress') onProgress?.(reply.completed);
    else if (reply.type === answer) resolve(reply.result as PlannerAnswers[Type]);
    else reject(errorOf(reply, errorLabel));
  };
  worker.addEventListener('message', ({ data }) => listen(data), untilSettled);
  worker.addEventListener(
    'error',
    (event) => reject(new Error(event.message || errorLabel)),
    untilSettled,
  );
  signal?.addEventListener('abort', () => reject(signal.reason), untilSettled);
  try {
    worker.postMessage(message);
    return await promise;
  } finally {
    settled.abort();
    worker.terminate();
  }
}

function errorOf(reply: PlannerWorkerReply, errorLabel: string): Error {
  if (reply.type !== 'error') return new Error(errorLabel);
  const { message, refusal } = reply;
  return refusal ? new WorkerRefusalError(message, refusal) : new Error(message);
}
