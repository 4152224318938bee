import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import type { Plan } from '#engine/model/planSchema.ts';
import type { MonteCarloSummary } from '#engine/montecarlo/monteCarloSummary.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { runMonteCarlo } from '../plannerWorker/monteCarloClient.ts';
import type { QuestionRun } from '../plannerWorker/useAnswer.ts';
import { WorkerUnavailableError } from '../plannerWorker/workerPool.ts';
import { usePlanStore } from '../plans/PlanStoreProvider.tsx';
import { DEFAULT_PATH_COUNT, headlineMcRunOptions } from './headlineSettings.ts';
import { type HeadlineRate, keepRate, keptRate } from './keptRate.ts';

// A plan's headline is the share of random markets in which its money lasts, computed with the same
// settings for all pages. Each version of a plan is a separate object, and has at most one shared
// run.

/** Waits for a pause in typing, so that not every keystroke starts a run. */
const MC_DEBOUNCE_MS = 600;

export type { HeadlineRate };

/** The lowest success rate at which a plan is called likely to last. */
export const SURE_FROM = 0.75;

/** The band that a success rate from 0 to 1 falls into. */
export function successBand(rate: number): SuccessBand {
  return BANDS.find(({ from }) => rate * 100 >= from) ?? AT_RISK;
}

export interface SuccessBand {
  /** The lowest success rate of the band, in percent. */
  readonly from: number;
  readonly color: 'good' | 'warning' | 'bad';
  readonly severity: string;
  readonly verdict: string;
}

const AT_RISK: SuccessBand = {
  from: 0,
  color: 'bad',
  severity: 'at risk',
  verdict: 'This plan depletes in many markets.',
};

const BANDS: readonly SuccessBand[] = [
  {
    from: 90,
    color: 'good',
    severity: 'on track',
    verdict: 'On track in nearly all markets.',
  },
  {
    from: 75,
    color: 'good',
    severity: 'on track in most markets',
    verdict: 'On track in most markets, some sequence risk remains.',
  },
  {
    from: 60,
    color: 'warning',
    severity: 'needs attention',
    verdict: 'Workable, but sequence risk is real here.',
  },
];

interface HeadlineRun {
  readonly startYear: number;
  readonly pathCount: number;
  readonly summary: Promise<MonteCarloSummary>;
  readonly stop: AbortController;
  /** The number of callers that have asked for the result and not given it up since. */
  waiting: number;
  /** If `runOf` started the run, these receive the share of it that is done, from 0 to 1. */
  readonly progressListeners: Set<(share: number) => void>;
}

interface PublishedHeadline {
  readonly startYear: number;
  readonly summary: MonteCarloSummary;
}

const published = new WeakMap<Plan, PublishedHeadline>();
const runs = new WeakMap<Plan, HeadlineRun>();
const listeners = new Set<() => void>();

const tellListeners = (): void => {
  for (const listener of listeners) listener();
};

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/**
 * Shares the result of a run with headline settings. It does not replace the result of a run with
 * more paths for the same year.
 */
export function publishMcHeadline(plan: Plan, summary: MonteCarloSummary, startYear: number): void {
  const before = publishedHeadline(plan, startYear);
  if (before && before.pathCount > summary.pathCount) return;
  published.set(plan, { summary, startYear });
  tellListeners();
}

function publishedHeadline(plan: Plan, startYear: number): MonteCarloSummary | null {
  const headline = published.get(plan);
  return headline?.startYear === startYear ? headline.summary : null;
}

/** The result of a finished run with headline settings. Null until there is one. */
export const useMcHeadline = (plan: Plan, startYear: number): MonteCarloSummary | null =>
  useSyncExternalStore(subscribe, () => publishedHeadline(plan, startYear));

/**
 * The plan's success rate, computed now or when the plan was last open. Null if neither is known.
 */
export function useHeadlineRate(plan: Plan, startYear: number): HeadlineRate | null {
  const headline = useMcHeadline(plan, startYear);
  return headline ? rateOf(headline, startYear) : keptRate(plan, startYear);
}

/**
 * Shares a running simulation with headline settings, so that others wait for it instead of
 * starting their own. Does nothing if the plan has a shared run from `startYear` already.
 */
export function registerMcHeadlineRun(
  plan: Plan,
  run: Promise<MonteCarloSummary>,
  pathCount: number,
  startYear: number,
): void {
  if (runs.get(plan)?.startYear === startYear) return;
  shareRun(plan, { summary: run, pathCount, startYear }).waiting += 1;
  tellListeners();
}

function shareRun(
  plan: Plan,
  run: Pick<HeadlineRun, 'summary' | 'pathCount' | 'startYear'> & Partial<HeadlineRun>,
): HeadlineRun {
  const shared = {
    stop: new AbortController(),
    waiting: 0,
    progressListeners: new Set<never>(),
    ...run,
  };
  runs.set(plan, shared);
  shared.summary.catch(() => {
    if (runs.get(plan) === shared) runs.delete(plan);
  });
  return shared;
}

/** The plan's shared run from `startYear`. Starts one if there is none. */
function runOf(plan: Plan, startYear: number): HeadlineRun {
  const shared = runs.get(plan);
  if (shared?.startYear === startYear) return shared;
  const stop = new AbortController();
  const progressListeners: HeadlineRun['progressListeners'] = new Set();
  const summary = runMonteCarlo(headlineMcRunOptions(plan, DEFAULT_PATH_COUNT, startYear), {
    signal: stop.signal,
    onProgress: (done, total) => {
      for (const listener of progressListeners) listener(done / total);
    },
  });
  summary.then(
    (found) => publishMcHeadline(plan, found, startYear),
    () => {},
  );
  return shareRun(plan, {
    summary,
    pathCount: DEFAULT_PATH_COUNT,
    startYear,
    stop,
    progressListeners,
  });
}

/**
 * Waits for the plan's shared run, and reports its progress if `runOf` started it. An abort of
 * `signal` stops the run, unless others still wait for it.
 */
export async function mcHeadlineOf(
  plan: Plan,
  startYear: number,
  { signal, onProgress }: QuestionRun,
): Promise<MonteCarloSummary> {
  const run = runOf(plan, startYear);
  const leave = joinRun(plan, run);
  run.progressListeners.add(onProgress);
  signal.addEventListener('abort', leave, { once: true });
  try {
    return await run.summary;
  } finally {
    run.progressListeners.delete(onProgress);
  }
}

/**
 * Counts a caller that waits for the run. If the caller gives up, it must call the returned
 * function once. When nobody waits any more, the run stops.
 */
function joinRun(plan: Plan, run: HeadlineRun): () => void {
  run.waiting += 1;
  return () => {
    run.waiting -= 1;
    if (run.waiting > 0) return;
    // Otherwise the run of an earlier version of the plan would slow down that of the current one.
    run.stop.abort();
    if (runs.get(plan) === run) runs.delete(plan);
  };
}

export async function successRateOf(plan: Plan, startYear: number): Promise<HeadlineRate> {
  const run = runOf(plan, startYear);
  run.waiting += 1;
  return rateOf(await run.summary, startYear);
}

const rateOf = (
  { successRate: rate, pathCount }: MonteCarloSummary,
  startYear: number,
): HeadlineRate => ({ rate, pathCount, startYear });

/** Reports the outcome of the plan's run to a screen. The returned function ends that. */
function watchRate(
  plan: Plan,
  startYear: number,
  onEnd: (state: McSuccessRateState) => void,
): () => void {
  const run = runOf(plan, startYear);
  const leave = joinRun(plan, run);
  let isWaiting = true;
  const tell = (state: McSuccessRateState) => {
    if (isWaiting) onEnd(state);
  };
  run.summary.then(
    (found) => tell({ ...rateOf(found, startYear), status: 'done', failureReason: null }),
    (error) => tell(failure(error)),
  );
  return () => {
    isWaiting = false;
    leave();
  };
}

export async function headlineMcRun(plan: Plan): Promise<HeadlineRate> {
  const startYear = projectionStartYear(plan, new Date());
  const headline = publishedHeadline(plan, startYear);
  if (headline) return rateOf(headline, startYear);
  return keptRate(plan, startYear) ?? successRateOf(plan, startYear);
}

export interface McSuccessRateState {
  readonly rate: number | null;
  readonly status: 'idle' | 'running' | 'done' | 'failed';
  readonly pathCount: number;
  /** Says why the run failed if trying again would not help. Otherwise null. */
  readonly failureReason: string | null;
}

interface Outcome extends McSuccessRateState {
  readonly plan: Plan;
  readonly startYear: number;
}

/**
 * A plan's success rate for a screen. If it is not known, computes it while the screen is shown and
 * `enabled`.
 */
export function useMcSuccessRateState(plan: Plan, enabled: boolean): McSuccessRateState {
  const startYear = projectionStartYear(plan, new Date());
  const store = usePlanStore();
  const headline = useMcHeadline(plan, startYear);
  const known = useHeadlineRate(plan, startYear);
  const pathCount = useSyncExternalStore(subscribe, () => runs.get(plan)?.pathCount);
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const isWanted = enabled && known === null;
  /**
   * The plan when the screen first showed it. Its run starts without waiting for a pause in typing.
   */
  const opened = useRef(plan);

  useEffect(() => {
    if (headline) keepRate(plan, rateOf(headline, startYear), store);
  }, [plan, startYear, headline, store]);

  useEffect(() => {
    if (!isWanted) return;
    let stopWatching: (() => void) | undefined;
    const watch = () => {
      stopWatching = watchRate(plan, startYear, (state) =>
        setOutcome({ ...state, plan, startYear }),
      );
    };
    const isRunning = runs.get(plan)?.startYear === startYear;
    if (isRunning) watch();
    const waitMs = plan === opened.current ? 0 : MC_DEBOUNCE_MS;
    const delay = isRunning ? undefined : setTimeout(watch, waitMs);
    return () => {
      clearTimeout(delay);
      stopWatching?.();
    };
  }, [plan, startYear, isWanted]);

  const nothing = { rate: null, pathCount: pathCount ?? DEFAULT_PATH_COUNT, failureReason: null };
  if (!enabled) return { ...nothing, status: 'idle' };
  if (known) return { ...nothing, ...known, status: 'done' };
  const isOfPlan = outcome?.plan === plan && outcome.startYear === startYear;
  return isOfPlan ? outcome : { ...nothing, status: 'running' };
}

const failure = (error: unknown): McSuccessRateState => ({
  rate: null,
  status: 'failed',
  pathCount: DEFAULT_PATH_COUNT,
  failureReason: error instanceof WorkerUnavailableError ? error.message : null,
});
