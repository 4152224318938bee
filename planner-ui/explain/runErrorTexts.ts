import { type EngineRefusal, engineRefusalOf } from '#engine/compare/engineRefusal.ts';
import { WORKER_UNAVAILABLE_MESSAGE, WorkerUnavailableError } from '../plannerWorker/workerPool.ts';
import { errorText } from './errorText.ts';

// Texts for a calculation in the background that fails or is refused.

/** Whether it makes sense to offer another run after a failure with this text. */
export const canRunAgain = (detail: string): boolean => detail !== WORKER_UNAVAILABLE_MESSAGE;

export function insightPreviewErrorSentence(error: unknown): string {
  return sentenceFor(error, (refusal) => {
    switch (refusal?.kind) {
      case 'insight-preview-unavailable':
        return refusal.message;
      case 'monte-carlo-runs': {
        const why =
          refusal.reason === 'path-counts-differ'
            ? 'different numbers of simulated markets'
            : 'simulations that start in different years';
        return `The Monte Carlo line isn't shown: your plan's success rate and the preview's came from ${why}. Preview again to run both on the same markets.`;
      }
      case 'non-finite-figure':
        return `No preview is shown for this insight: ${PREVIEW_FIGURE[refusal.role]}, then preview again.`;
      default:
        return "No preview is shown for this insight: it could not be worked out for your plan. Preview it again; if it still fails, check your plan's Results page.";
    }
  });
}

const PREVIEW_FIGURE = {
  baseline: "one of your plan's figures could not be computed. Check your plan's Results page",
  proposal: "one of the previewed plan's figures could not be computed. Check your plan's inputs",
  difference:
    "the change between your plan and the preview could not be computed. Check your plan's Results page",
};

export function optimizeErrorSentence(error: unknown): string {
  return sentenceFor(error, (refusal) => {
    const lead = "The optimizer couldn't finish this run";
    if (refusal === null) return `${lead}. Run it again.${unknownDetail(error)}`;
    return refusal.kind === 'non-finite-figure'
      ? `${lead}: one of the figures it compares could not be computed. Check your plan's inputs and its Results page, then run the optimizer again.`
      : `${lead}: part of the comparison it needs could not be made. Run the optimizer again.`;
  });
}

export function relocationErrorSentence(error: unknown): string {
  return sentenceFor(error, (refusal) => {
    const lead = "The states couldn't be compared";
    if (refusal === null) return `${lead}. Compare again.${unknownDetail(error)}`;
    return refusal.kind === 'non-finite-figure'
      ? `${lead}: ${RELOCATION_FIGURE[refusal.role]}, then compare again.`
      : `${lead}: part of the comparison could not be made. Compare again.`;
  });
}

const RELOCATION_FIGURE = {
  baseline: "one of your plan's figures could not be computed. Check your plan's Results page",
  proposal: "one of a candidate state's figures could not be computed. Check that state's details",
  difference:
    "the difference between a state and your plan could not be computed. Check the states' details",
};

/** If no worker could be started, the message of the error itself is meant for the user. */
function sentenceFor(
  error: unknown,
  sentenceOf: (refusal: EngineRefusal | null) => string,
): string {
  return error instanceof WorkerUnavailableError
    ? error.message
    : sentenceOf(engineRefusalOf(error));
}

function unknownDetail(error: unknown): string {
  const detail = errorText(error);
  return detail.trim() === '' ? '' : ` If it fails again, this detail helps us fix it: ${detail}`;
}
