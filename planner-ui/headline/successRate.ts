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

// A plan's headline is the part of random markets in which its money lasts, found with the same
// settings everywhere. Each version of a plan is an object of its own, and has at most one run.

/** Long enough for a run not to begin at every keystroke. */
const MC_DEBOUNCE_MS = 600;

export type { HeadlineRate };

/** From this part of varied markets on, a plan is called likely to last. */
export const SURE_FROM = 0.75;

/** Names the band that a success rate falls into, from 0 to 1. */
export function successBand(rate: number): SuccessBand {
  return BANDS.find(({ from }) => rate * 100 >= from) ?? AT_RISK;
}

export interface SuccessBand {
  /** In percent. */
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
  /** How many want to know the outcome. */
  waiting: number;
  /** From 0 to 1. */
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

/** Shares a finished run with headline settings. A run of fewer paths replaces none of more. */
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

/** All that is known of the plan in random markets, once a run with headline settings has ended. */
export const useMcHeadline = (plan: Plan, startYear: number): MonteCarloSummary | null =>
  useSyncExternalStore(subscribe, () => publishedHeadline(plan, startYear));

/** How often the plan's money lasts, if it was worked out now or when the plan was open before. */
export function useHeadlineRate(plan: Plan, startYear: number): HeadlineRate | null {
  const headline = useMcHeadline(plan, startYear);
  return headline ? rateOf(headline, startYear) : keptRate(plan, startYear);
}

/** Lets others wait for a run with headline settings that has begun, in place of their own. */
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

/** The plan's one run, which begins with the first who asks. */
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

/** Waits for the plan's run for as long as `signal` lets it, and follows how far it is. */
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

/** The returned function is for when the outcome is no longer wanted. */
function joinRun(plan: Plan, run: HeadlineRun): () => void {
  run.waiting += 1;
  return () => {
    run.waiting -= 1;
    if (run.waiting > 0) return;
    // Else the markets of a plan that was edited since would take the processors from the next.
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

/** Waits as a screen does. The returned function is for when it no longer wants to know. */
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
  /** Where running again would not help. */
  readonly failureReason: string | null;
}

interface Outcome extends McSuccessRateState {
  readonly plan: Plan;
  readonly startYear: number;
}

/** A plan's headline for a screen, found while the screen is there and `enabled`. */
export function useMcSuccessRateState(plan: Plan, enabled: boolean): McSuccessRateState {
  const startYear = projectionStartYear(plan, new Date());
  const store = usePlanStore();
  const headline = useMcHeadline(plan, startYear);
  const known = useHeadlineRate(plan, startYear);
  const pathCount = useSyncExternalStore(subscribe, () => runs.get(plan)?.pathCount);
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const isWanted = enabled && known === null;
  /** Nobody types yet while a plan is as it was opened. */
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
