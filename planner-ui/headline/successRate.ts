import { useEffect, useState, useSyncExternalStore } from 'react';
import { buildLognormalModelConfigForPlan } from '#engine/markets/lognormalMarketOfPlan.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { DEFAULT_MONTE_CARLO_SEED } from '#engine/montecarlo/monteCarloPaths.ts';
import type { MonteCarloSummary } from '#engine/montecarlo/monteCarloSummary.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { type MonteCarloSettings, runMonteCarlo } from '../plannerWorker/monteCarloClient.ts';
import { WorkerUnavailableError } from '../plannerWorker/workerPool.ts';

// A plan's headline is the part of random markets in which its money lasts, found with the same
// settings everywhere. Each version of a plan is an object of its own, and has at most one run.

export const DEFAULT_PATH_COUNT = 1_000;
export const HEADLINE_RETURN_VOLATILITY_PCT = 12;
/** Long enough for a run not to begin at every keystroke. */
const MC_DEBOUNCE_MS = 600;

export interface HeadlineRate {
  readonly rate: number;
  readonly pathCount: number;
  readonly startYear: number;
}

export function headlineMcRunOptions(
  plan: Plan,
  pathCount: number,
  startYear: number,
): MonteCarloSettings {
  return {
    plan,
    startYear,
    pathCount,
    seed: DEFAULT_MONTE_CARLO_SEED,
    model: buildLognormalModelConfigForPlan(plan, HEADLINE_RETURN_VOLATILITY_PCT),
    stochasticLongevity: false,
    ltcShock: null,
  };
}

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
  readonly rate: Promise<HeadlineRate>;
  readonly stop: AbortController;
  /** How many want to know the rate. */
  waiting: number;
}

const published = new WeakMap<Plan, HeadlineRate>();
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
export function publishMcHeadline(
  plan: Plan,
  { successRate: rate, pathCount }: MonteCarloSummary,
  startYear: number,
): void {
  const before = publishedRate(plan, startYear);
  if (before && before.pathCount > pathCount) return;
  published.set(plan, { rate, pathCount, startYear });
  tellListeners();
}

/** Lets others wait for a run with headline settings that has begun, in place of their own. */
export function registerMcHeadlineRun(
  plan: Plan,
  run: Promise<MonteCarloSummary>,
  pathCount: number,
  startYear: number,
): void {
  if (runs.get(plan)?.startYear === startYear) return;
  shareRun(plan, run, pathCount, startYear).waiting += 1;
  tellListeners();
}

function shareRun(
  plan: Plan,
  run: Promise<MonteCarloSummary>,
  pathCount: number,
  startYear: number,
  stop = new AbortController(),
): HeadlineRun {
  const rate = run.then((summary) => ({
    rate: summary.successRate,
    pathCount: summary.pathCount,
    startYear,
  }));
  const shared = { startYear, pathCount, rate, stop, waiting: 0 };
  runs.set(plan, shared);
  rate.catch(() => {
    if (runs.get(plan) === shared) runs.delete(plan);
  });
  return shared;
}

/** The plan's one run, which begins with the first who asks. */
function runOf(plan: Plan, startYear: number): HeadlineRun {
  const shared = runs.get(plan);
  if (shared?.startYear === startYear) return shared;
  const options = headlineMcRunOptions(plan, DEFAULT_PATH_COUNT, startYear);
  const stop = new AbortController();
  const run = runMonteCarlo(options, { signal: stop.signal });
  return shareRun(plan, run, DEFAULT_PATH_COUNT, startYear, stop);
}

export function successRateOf(plan: Plan, startYear: number): Promise<HeadlineRate> {
  const run = runOf(plan, startYear);
  run.waiting += 1;
  return run.rate;
}

/** Waits as a screen does. The returned function is for when it no longer wants to know. */
function watchRate(
  plan: Plan,
  startYear: number,
  onEnd: (state: McSuccessRateState) => void,
): () => void {
  const run = runOf(plan, startYear);
  let isWaiting = true;
  run.waiting += 1;
  const tell = (state: McSuccessRateState) => {
    if (isWaiting) onEnd(state);
  };
  run.rate.then(
    (found) => tell({ ...found, status: 'done', failureReason: null }),
    (error) => tell(failure(error)),
  );
  return () => {
    isWaiting = false;
    run.waiting -= 1;
    if (run.waiting > 0) return;
    // Else the markets of a plan that was edited since would take the processors from the next.
    run.stop.abort();
    if (runs.get(plan) === run) runs.delete(plan);
  };
}

const publishedRate = (plan: Plan, startYear: number): HeadlineRate | null => {
  const rate = published.get(plan);
  return rate?.startYear === startYear ? rate : null;
};

export async function headlineMcRun(plan: Plan): Promise<HeadlineRate> {
  const startYear = projectionStartYear(plan, new Date());
  return publishedRate(plan, startYear) ?? successRateOf(plan, startYear);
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
  const headline = useSyncExternalStore(subscribe, () => publishedRate(plan, startYear));
  const pathCount = useSyncExternalStore(subscribe, () => runs.get(plan)?.pathCount);
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const isWanted = enabled && headline === null;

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
    const delay = isRunning ? undefined : setTimeout(watch, MC_DEBOUNCE_MS);
    return () => {
      clearTimeout(delay);
      stopWatching?.();
    };
  }, [plan, startYear, isWanted]);

  const nothing = { rate: null, pathCount: pathCount ?? DEFAULT_PATH_COUNT, failureReason: null };
  if (!enabled) return { ...nothing, status: 'idle' };
  if (headline) return { ...nothing, ...headline, status: 'done' };
  const isOfPlan = outcome?.plan === plan && outcome.startYear === startYear;
  return isOfPlan ? outcome : { ...nothing, status: 'running' };
}

const failure = (error: unknown): McSuccessRateState => ({
  rate: null,
  status: 'failed',
  pathCount: DEFAULT_PATH_COUNT,
  failureReason: error instanceof WorkerUnavailableError ? error.message : null,
});
