import { expect, test } from 'vitest';
import type { ReviewEvaluationWorkItem } from '#engine/insights/reviewResult.ts';
import { evaluateReviewQueueWorkItem } from './reviewEvaluation.ts';

const WORK = { itemId: 'item' } as ReviewEvaluationWorkItem;
const signal = new AbortController().signal;

/** Creates workers that answer everything with `answer`. Without it, they never answer. */
function workerThat(answer?: object): () => Worker {
  return () => {
    const worker = Object.assign(new EventTarget(), {
      terminate: () => {},
      postMessage: () => {
        if (!answer) return;
        const data = { kind: 'answer', answer };
        queueMicrotask(() => worker.dispatchEvent(new MessageEvent('message', { data })));
      },
    });
    return worker as unknown as Worker;
  };
}

const brokenWorker = () => {
  throw new Error('no worker');
};

test.each([
  ['never answers', workerThat(), 'timeout'],
  ['cannot start', brokenWorker, 'evaluation_failed'],
  ['answers with what is no result', workerThat({ ok: true, value: {} }), 'evaluation_failed'],
  ['refuses', workerThat({ ok: false, reason: 'not_supported' }), 'not_supported'],
])('a worker that %s leaves the way free for the next', async (_what, createWorker, reason) => {
  const options = { signal, timeoutMs: 20, createWorker };
  const first = evaluateReviewQueueWorkItem(WORK, options);
  expect(await evaluateReviewQueueWorkItem(WORK, options)).toEqual({
    ok: false,
    reason: 'cancelled',
  });
  expect(await first).toEqual({ ok: false, reason });
});
