import { useRef, useState } from 'react';
import type { MonteCarloSummary } from '#engine/montecarlo/monteCarloSummary.ts';
import {
  DEFAULT_PATH_COUNT,
  isHeadlineMcConfig,
  type MarketChoice,
} from '../../headline/headlineSettings.ts';
import {
  mcHeadlineOf,
  publishMcHeadline,
  registerMcHeadlineRun,
  useMcHeadline,
} from '../../headline/successRate.ts';
import { runMonteCarlo } from '../../plannerWorker/monteCarloClient.ts';
import { type Question, type QuestionRun, useAnswer } from '../../plannerWorker/useAnswer.ts';
import type { AskedMarkets } from './askedMarkets.ts';

export const ON_DEMAND_PATH_COUNT = 10_000;
const TYPING_PAUSE_MS = 250;

/** The result of a simulation, with the settings of its markets. */
export interface MarketOutcome {
  readonly summary: MonteCarloSummary;
  readonly choice: MarketChoice;
}

export interface MarketRun {
  /** The last outcome, which stays while a new one is computed. Null before the first one. */
  readonly outcome: MarketOutcome | null;
  readonly isOutdated: boolean;
  readonly question: Question<MonteCarloSummary>;
  /**
   * The number of markets that this page last asked for. If it joined a headline run that was
   * already in progress, that run may have more.
   */
  readonly pathCount: number;
  /**
   * False for the headline's own run, which continues anyway while other parts of the program wait
   * for it.
   */
  readonly canStop: boolean;
  readonly runMore: () => void;
}

/**
 * Simulates the plan in random markets. With the headline's settings, the result becomes the plan's
 * headline, too.
 */
export function useMarketRun(markets: AskedMarkets, choice: MarketChoice): MarketRun {
  const { plan, startYear } = markets;
  const isHeadline = isHeadlineMcConfig(choice);
  const published = useMcHeadline(plan, startYear);
  const headline = isHeadline ? published : null;
  const wanted = useRef(DEFAULT_PATH_COUNT);
  const [pathCount, setPathCount] = useState(DEFAULT_PATH_COUNT);
  const larger = useRef<LargerRun | null>(null);

  const ask = (run: QuestionRun): Promise<MonteCarloSummary> => {
    const count = wanted.current;
    wanted.current = DEFAULT_PATH_COUNT;
    setPathCount(count);
    // A larger run for the headline continues after the user leaves the page. While the page is
    // open, the next run stops it if the plan has changed, because its result would be useless.
    if (larger.current?.markets.plan !== plan) larger.current?.stop.abort();
    if (!isHeadline) return runMarkets(markets, count, run);
    if (count === DEFAULT_PATH_COUNT) return mcHeadlineOf(plan, startYear, run);
    larger.current = { markets, stop: new AbortController() };
    return runForHeadline(larger.current, count, run);
  };
  const question = useAnswer({
    inputs: [markets],
    ask,
    startsAfterMs: headline === null ? TYPING_PAUSE_MS : null,
  });

  const summary = headline ?? (question.isOutdated ? null : question.answer);
  const [outcome, setOutcome] = useState<MarketOutcome | null>(null);
  if (summary !== null && summary !== outcome?.summary) setOutcome({ summary, choice });
  return {
    outcome,
    isOutdated: summary === null && outcome !== null,
    question: {
      ...question,
      stop: () => {
        larger.current?.stop.abort();
        question.stop();
      },
    },
    pathCount,
    canStop: !isHeadline || pathCount > DEFAULT_PATH_COUNT,
    runMore: () => {
      wanted.current = ON_DEMAND_PATH_COUNT;
      question.run();
    },
  };
}

interface LargerRun {
  readonly markets: AskedMarkets;
  readonly stop: AbortController;
}

const runMarkets = (
  markets: AskedMarkets,
  pathCount: number,
  { signal, onProgress }: QuestionRun,
): Promise<MonteCarloSummary> =>
  runMonteCarlo(
    { ...markets, pathCount },
    { signal, onProgress: (done, total) => onProgress(done / total) },
  );

async function runForHeadline(
  { markets, stop: { signal } }: LargerRun,
  pathCount: number,
  { onProgress }: QuestionRun,
): Promise<MonteCarloSummary> {
  const { plan, startYear } = markets;
  const run = runMarkets(markets, pathCount, { signal, onProgress });
  registerMcHeadlineRun(plan, run, pathCount, startYear);
  const summary = await run;
  publishMcHeadline(plan, summary, startYear);
  return summary;
}
