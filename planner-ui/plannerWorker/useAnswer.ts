import { useEffect, useEffectEvent, useRef, useState } from 'react';

interface QuestionOptions<Answer> {
  /**
   * All that the answer depends on, first of all the plan: each edit makes another object of it. An
   * answer counts as current while these are the very same.
   */
  readonly inputs: readonly unknown[];
  readonly ask: (run: QuestionRun) => Promise<Answer>;
  /**
   * For a question that nobody has to ask: how long after the last change it begins. Left out or
   * null, it waits for `run`.
   */
  readonly startsAfterMs?: number | null;
}

export interface QuestionRun {
  /** Withdraws the question, so that its worker is free for the next. */
  readonly signal: AbortSignal;
  /** From 0 to 1. */
  readonly onProgress: (share: number) => void;
}

/** A long question as a screen sees it. */
export interface Question<Answer> {
  /** The last answer, also while a newer one is looked for. Null before the first, and after a failure. */
  readonly answer: Answer | null;
  /** Whether the answer is from before the last change. Then nothing may be applied from it. */
  readonly isOutdated: boolean;
  /** What the last run failed with, while that holds for what is shown. */
  readonly error: unknown;
  readonly isRunning: boolean;
  /** From 0 to 1. Undefined where nobody knows. */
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

/** Asks a long question for as long as its screen is there. Of several runs, only the latest can answer. */
export function useAnswer<Answer>({
  inputs,
  ask,
  startsAfterMs = null,
}: QuestionOptions<Answer>): Question<Answer> {
  const shown = useSameWhileEqual(inputs);
  const [outcome, setOutcome] = useState<Outcome<Answer> | null>(null);
  const isAutomatic = startsAfterMs !== null;
  /** Null while nothing is asked, and nothing is about to be. */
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change asks for another answer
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

  // What was changed back is as it was asked about.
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

/** The first of several lists that hold the very same things. */
function useSameWhileEqual(list: readonly unknown[]): readonly unknown[] {
  const [kept, setKept] = useState(list);
  if (areSame(kept, list)) return kept;
  setKept(list);
  return list;
}

const areSame = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((value, index) => Object.is(value, b[index]));
