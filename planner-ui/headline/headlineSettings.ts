import { buildLognormalModelConfigForPlan } from '#engine/markets/lognormalMarketOfPlan.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { DEFAULT_MONTE_CARLO_SEED } from '#engine/montecarlo/monteCarloPaths.ts';
import type { MonteCarloSettings } from '../plannerWorker/monteCarloClient.ts';

export const DEFAULT_PATH_COUNT = 1_000;

/** The market model behind a plan's headline, which is the success rate that its pages share. */
export const HEADLINE_MC_MODEL = {
  kind: 'lognormal',
  returnVolPct: 12,
  equityWeightPct: 60,
} as const;

export function headlineMcRunOptions(plan: Plan, pathCount: number, startYear: number) {
  return {
    plan,
    startYear,
    pathCount,
    seed: DEFAULT_MONTE_CARLO_SEED,
    model: buildLognormalModelConfigForPlan(plan, HEADLINE_MC_MODEL.returnVolPct),
    stochasticLongevity: false,
    ltcShock: null,
  } satisfies MonteCarloSettings;
}

/** Settings of a Monte Carlo run that the user can choose. */
export interface MarketChoice {
  readonly kind: string;
  readonly returnVolPct: number;
  readonly equityWeightPct: number;
  readonly seed: number;
  readonly stochasticLongevity: boolean;
  readonly hasCareShock: boolean;
}

export const HEADLINE_CHOICE: MarketChoice = {
  ...HEADLINE_MC_MODEL,
  seed: DEFAULT_MONTE_CARLO_SEED,
  stochasticLongevity: false,
  hasCareShock: false,
};

/** Whether the settings are exactly those of the headline. */
export function isHeadlineMcConfig(choice: MarketChoice): boolean {
  const names = Object.keys(HEADLINE_CHOICE) as (keyof MarketChoice)[];
  return names.every((name) => choice[name] === HEADLINE_CHOICE[name]);
}
