import { useMemo } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { DEFAULT_LTC_SHOCK } from '#engine/montecarlo/careShock.ts';
import type { MarketChoice } from '../../headline/headlineSettings.ts';
import type { MonteCarloSettings } from '../../plannerWorker/monteCarloClient.ts';
import { buildModel } from './marketModels.ts';

/**
 * The plan and the settings of the random markets in which the page simulates it. Each change makes
 * a new object, which marks earlier results as outdated.
 */
export type AskedMarkets = Omit<MonteCarloSettings, 'pathCount'>;

export function useAskedMarkets(
  plan: Plan,
  startYear: number,
  { kind, returnVolPct, equityWeightPct, seed, stochasticLongevity, hasCareShock }: MarketChoice,
): AskedMarkets {
  return useMemo(
    () => ({
      plan,
      startYear,
      seed,
      model: buildModel(kind, plan.assumptions.inflationPct, returnVolPct, equityWeightPct, plan),
      stochasticLongevity,
      ltcShock: hasCareShock ? DEFAULT_LTC_SHOCK : null,
    }),
    [plan, startYear, kind, returnVolPct, equityWeightPct, seed, stochasticLongevity, hasCareShock],
  );
}
