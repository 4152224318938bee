import { useEffect, useEffectEvent, useRef, useState } from 'react';

interface QuestionOptions<Answer> {
  /**
   * If one of these inputs changes, the answer is outdated. Each edit of the plan creates a new
   * plan object, which counts as a change.
   */
  readonly inputs: readonly unknown[];
  readonly ask: (run: QuestionRun) => Promise<Answer>;
  /**
   * For a calculation that starts by itself: how long after the last change it starts. If null or
   * missing, it starts only with `run`.
   */
  readonly startsAfterMs?: number | null;
}

export interface QuestionRun {
  /** Aborts the calculation when its answer is no longer needed. */
  readonly signal: AbortSignal;
  /** From 0 to 1. */
  readonly onProgress: (share: number) => void;
}

/** The state of a long calculation, for the screen that shows its answer. */
export interface Question<Answer> {
  /**
   * The last answer, which stays while a newer one is computed. Null before the first answer and
   * after a failure.
   */
  readonly answer: Answer | null;
  /**
   * Whether the answer was computed from other `inputs`. If so, the screen must not apply anything
   * from it.
   */
  readonly isOutdated: boolean;
  /**
   * The error of the last run that was not stopped. Null if it succeeded, while a newer run is in
   * progress, and while `inputs` differ from those of the run.
   */
  readonly error: unknown;
  readonly isRunning: boolean;
  /** From 0 to 1. Undefined until the calculation reports its progress, which not all do. */
  readonly progress: number | undefined;
  readonly run: () => void;
  /** Ends the run and keeps the last answer. */
  readonly stop: () => void;
}

interface Progress {
  readonly share?: number;
}

interface Outcome<Answer> {
  readonly inputs: readonly unknown[];
  readonly answer: Answer | null;
  readonly error: unknown;
}

/**
 * Runs a long calculation, and aborts it when its screen disappears. If there are several runs,
 * only the latest one counts.
 */
export function useAnswer<Answer>({
  inputs,
  ask,
  startsAfterMs = null,
}: QuestionOptions<Answer>): Question<Answer> {
  const shown = useSameWhileEqual(inputs);
  const [outcome, setOutcome] = useState<Outcome<Answer> | null>(null);
  const isAutomatic = startsAfterMs !== null;
  /** Null if no calculation is running or about to start. */
  const [progress, setProgress] = useState<Progress | null>(isAutomatic ? {} : null);
  const latest = useRef<AbortController | null>(null);

  const stop = () => {
    latest.current?.abort();
    latest.current = null;
    setProgress(null);
  };

  const run = () => {
    latest.current?.abort();
    const own = new AbortController();
    latest.current = own;
    const isLatest = () => latest.current === own;
    const settle = (end: Pick<Outcome<Answer>, 'answer' | 'error'>) => {
      if (!isLatest()) return;
      latest.current = null;
      setProgress(null);
      setOutcome({ inputs: shown, ...end });
    };
    setProgress({});
    const onProgress = (share: number) => {
      if (isLatest()) setProgress({ share });
    };
    ask({ signal: own.signal, onProgress }).then(
      (answer) => settle({ answer, error: null }),
      (error) => settle({ answer: null, error }),
    );
  };

  const start = useEffectEvent(run);
  // biome-ignore lint/correctness/useExhaustiveDependencies: changed inputs need another answer
  useEffect(() => {
    if (startsAfterMs === null) return;
    const waiting = new AbortController();
    latest.current?.abort();
    latest.current = waiting;
    setProgress({});
    const timer = setTimeout(() => {
      if (latest.current === waiting) start();
    }, startsAfterMs);
    return () => {
      clearTimeout(timer);
      if (latest.current !== waiting) return;
      latest.current = null;
      setProgress(null);
    };
  }, [shown, startsAfterMs]);
  useEffect(
    () => () => {
      latest.current?.abort();
      latest.current = null;
    },
    [],
  );

  // An outdated answer becomes current again when its inputs come back.
  const isCurrent = outcome !== null && areSame(outcome.inputs, inputs);
  return {
    answer: outcome?.answer ?? null,
    isOutdated: outcome !== null && outcome.answer !== null && !isCurrent,
    error: isCurrent && progress === null ? outcome.error : null,
    isRunning: progress !== null,
    progress: progress?.share,
    run,
    stop,
  };
}

/** Returns the first of several successive lists with identical items. */
function useSameWhileEqual(list: readonly unknown[]): readonly unknown[] {
  const [kept, setKept] = useState(list);
  if (areSame(kept, list)) return kept;
  setKept(list);
  return list;
}

const areSame = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((value, index) => Object.is(value, b[index]));
