import { useMemo, useState } from 'react';
import type { OptimizeRequest, OptimizeResult } from '#engine/optimizer/types/answer.ts';
import { askPlanner } from '../../plannerWorker/askPlanner.ts';
import { type Question, useAnswer } from '../../plannerWorker/useAnswer.ts';
import { type OptimizeAnswer, type OptimizeView, optimizeView } from './optimizeView.ts';

const TYPING_PAUSE_MS = 300;

export interface OptimizeRun {
  readonly question: Question<OptimizeAnswer>;
  /** The last answer. Null before the first, and after a failure. */
  readonly view: OptimizeView | null;
  /** Whether the user started the latest run with the button. Its failure then takes the focus. */
  readonly isAskedFor: boolean;
  readonly runExplicitly: () => void;
  /** Tells screen readers that the optimizer has finished. */
  readonly announcement: string;
}

/** Runs the optimizer again whenever the request changes. */
export function useOptimizeRun(request: OptimizeRequest): OptimizeRun {
  const question = useAnswer({
    inputs: [request],
    ask: async ({ signal }) => ({ ...(await runOptimize(request, signal)), request }),
    startsAfterMs: TYPING_PAUSE_MS,
  });
  const { answer, isRunning, error, run } = question;
  const view = useMemo(() => answer && optimizeView(answer), [answer]);
  const [askedFor, setAskedFor] = useState<OptimizeRequest | null>(null);
  const [first, setFirst] = useState<OptimizeAnswer | null>(null);
  if (answer && !first) setFirst(answer);
  const isQuiet = isRunning || error !== null || view === null;
  return {
    question,
    view,
    isAskedFor: askedFor === request,
    runExplicitly: () => {
      setAskedFor(request);
      run();
    },
    announcement: isQuiet ? '' : announcementOf(view, answer === first && askedFor === null),
  };
}

/**
 * Returns an empty text for the first answer, because that run starts by itself when the page
 * opens. But if no feasible schedule was found, says so even then.
 */
function announcementOf({ noRecommendation }: OptimizeView, isFirst: boolean): string {
  if (noRecommendation) {
    return "Optimizer finished: couldn't optimize this plan. No feasible schedule was found.";
  }
  return isFirst ? '' : 'Optimizer finished. Results updated below.';
}

function runOptimize(request: OptimizeRequest, signal: AbortSignal): Promise<OptimizeResult> {
  return askPlanner('optimize', request, { signal, errorLabel: 'Optimizer worker failed' });
}
