import {
  isReviewEvaluationResultDto,
  type ReviewEvaluationRefusal,
  type ReviewEvaluationResultDto,
  type ReviewEvaluationWorkItem,
} from '#engine/insights/reviewResult.ts';
import { createWorkerPool } from '#planner-ui/plannerWorker/workerPool.ts';
import type { reviewQuestions } from '#workers/reviewEvaluation.ts';

export type ReviewEvaluationFailure = ReviewEvaluationRefusal | 'cancelled' | 'timeout';

type Outcome =
  | { readonly ok: true; readonly value: ReviewEvaluationResultDto }
  | { readonly ok: false; readonly reason: ReviewEvaluationFailure };

interface EvaluationOptions {
  readonly signal: AbortSignal;
  readonly timeoutMs?: number;
  readonly createWorker?: () => Worker;
}

const REVIEW_EVALUATION_TIMEOUT_MS = 60_000;

let isActive = false;

/**
 * Calculates the effect of acting on a finding, in a worker of its own. Only one calculation runs
 * at a time in the whole window: another one is refused as `cancelled`.
 */
export async function evaluateReviewQueueWorkItem(
  work: ReviewEvaluationWorkItem,
  {
    signal,
    timeoutMs = REVIEW_EVALUATION_TIMEOUT_MS,
    createWorker = createReviewWorker,
  }: EvaluationOptions,
): Promise<Outcome> {
  if (isActive || signal.aborted) return { ok: false, reason: 'cancelled' };
  isActive = true;
  const tooLate = AbortSignal.timeout(timeoutMs);
  const ask = createWorkerPool<typeof reviewQuestions>(createWorker, { mostIdle: 0 });
  try {
    const outcome = await ask('evaluateFinding', work, {
      signal: AbortSignal.any([signal, tooLate]),
    });
    if (!outcome.ok || isReviewEvaluationResultDto(outcome.value)) return outcome;
    return { ok: false, reason: 'evaluation_failed' };
  } catch {
    if (signal.aborted) return { ok: false, reason: 'cancelled' };
    return { ok: false, reason: tooLate.aborted ? 'timeout' : 'evaluation_failed' };
  } finally {
    isActive = false;
  }
}

function createReviewWorker(): Worker {
  // Written as one expression, or the build would not bundle the worker.
  return new Worker(new URL('../../../workers/reviewEvaluation.ts', import.meta.url), {
    type: 'module',
  });
}
