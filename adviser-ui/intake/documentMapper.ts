import { loweredLimit } from '#engine/imports/importLimits.ts';
import type { ImportDraft } from '#engine/imports/importReview.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { createWorkerPool } from '#planner-ui/plannerWorker/workerPool.ts';
import type {
  DocumentTextFailureReason,
  DocumentTextResult,
} from '#workers/documentText/documentTextResult.ts';
import type { documentQuestions } from '#workers/documentText.ts';
import { documentFailureMessage, documentTimedOutMessage } from './documentFailureTexts.ts';
import { buildDocumentReview } from './documentReview.ts';
import { MAX_INTAKE_SOURCE_BYTES } from './intakeSourceLimit.ts';
import { identifyMigrationDocument } from './migrationIdentification.ts';
import { buildMigrationReview } from './migrationReview.ts';

export interface DocumentMapperOptions {
  readonly signal?: AbortSignal;
  readonly createWorker?: () => Worker;
  readonly deadlineMs?: number;
  readonly maxNotesChars?: number;
}

/** How long reading a document may take before it is given up. The value is a choice. */
const DOCUMENT_DEADLINE_MS = 60_000;

/**
 * Leaves room for the rest of the intake in `MAX_NEW_INTAKE_BYTES`.
 */
const MAX_INTAKE_NOTES_BYTES = 1_800_000;

/**
 * Reads the text of a PDF into notes. No value is taken from it, so the draft is an empty plan.
 * Undefined if `signal` ended the reading.
 */
export async function runDocumentMapper(
  bytes: Uint8Array,
  sourceName: string,
  {
    signal,
    createWorker = startDocumentWorker,
    deadlineMs,
    maxNotesChars,
  }: DocumentMapperOptions = {},
): Promise<ImportDraft | undefined> {
  const deadline = loweredLimit(DOCUMENT_DEADLINE_MS, deadlineMs);
  const tooLate = AbortSignal.timeout(deadline);
  const ask = createWorkerPool<typeof documentQuestions>(createWorker, { mostIdle: 0 });
  let result: DocumentTextResult;
  try {
    result = await ask(
      'extractText',
      { bytes, maxBytes: MAX_INTAKE_SOURCE_BYTES },
      { signal: signal ? AbortSignal.any([signal, tooLate]) : tooLate },
    );
  } catch (error) {
    if (signal?.aborted) return undefined;
    return refusal(
      tooLate.aborted
        ? documentTimedOutMessage(sourceName, deadline)
        : documentFailureMessage(failureOf(error), sourceName),
    );
  }
  if (!result.ok) return refusal(documentFailureMessage(result.reason, sourceName));
  const { pages, summary } = result;
  const tool = buildMigrationReview(identifyMigrationDocument(pages), sourceName, {
    pages,
    summary,
  });
  const budget = loweredLimit(MAX_INTAKE_NOTES_BYTES, maxNotesChars);
  const review = buildDocumentReview(pages, summary, sourceName, budget, tool);
  return { ok: true, draft: { plan: createEmptyPlan(), review } };
}

function startDocumentWorker(): Worker {
  // Written as one expression, or the build would not bundle the worker.
  return new Worker(new URL('../../workers/documentText.ts', import.meta.url), { type: 'module' });
}

const refusal = (message: string) => ({ ok: false, message }) as const;

/** Why the worker gave no answer: the bytes could not be sent to it, or it does not run. */
function failureOf(error: unknown): DocumentTextFailureReason {
  const isNotSent = error instanceof DOMException && error.name === 'DataCloneError';
  return isNotSent ? 'unreadable_input' : 'reader_unavailable';
}
