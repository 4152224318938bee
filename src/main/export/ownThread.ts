import { getCompileCacheDir } from 'node:module';
import { dirname } from 'node:path';
import { parentPort, Worker, workerData } from 'node:worker_threads';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';

type Outcome<Result> =
  | { readonly result: Result }
  | { readonly refusal: Pick<CompleteExportError, 'code'> & Partial<CompleteExportError> };

/**
 * Gives a task to an entry of `answerTask`, in a thread of its own that ends with its answer. When
 * the signal's reason rejects it, the thread has ended too.
 */
export function runInOwnThread<Result>(
  entry: URL,
  task: object,
  signal?: AbortSignal,
): Promise<Result> {
  const { promise, resolve, reject } = Promise.withResolvers<Result>();
  const thread = new Worker(entry, { workerData: task, env: threadEnvironment() });
  thread.once('message', (outcome: Outcome<Result>) => {
    if ('result' in outcome) resolve(outcome.result);
    else reject(new CompleteExportError(outcome.refusal.code, outcome.refusal));
  });
  thread.once('error', reject);
  thread.once('exit', () =>
    reject(signal?.aborted ? signal.reason : new Error('the thread ended without an answer')),
  );
  signal?.addEventListener('abort', () => thread.terminate(), { once: true });
  return promise;
}

/** With what this process has compiled already: a thread would compile all of it anew. */
function threadEnvironment(): NodeJS.ProcessEnv {
  const compiled = getCompileCacheDir();
  // Node keeps a folder in it for each of its versions, and names that one.
  return { ...process.env, ...(compiled && { NODE_COMPILE_CACHE: dirname(compiled) }) };
}

/** The other side of `runInOwnThread`. An error would lose its code on the way. */
export function answerTask<Task, Result>(work: (task: Task) => Result): void {
  parentPort?.postMessage(outcomeOf(() => work(workerData)));
}

function outcomeOf<Result>(work: () => Result): Outcome<Result> {
  try {
    return { result: work() };
  } catch (error) {
    if (!(error instanceof CompleteExportError)) throw error;
    const { code, storeId, componentPath, position, detail } = error;
    return { refusal: { code, storeId, componentPath, position, detail } };
  }
}
