/*
 * Turns a plan into the input of the lognormal model. Inflation comes from the plan's assumptions
 * and volatility from the caller or the shared default; class volatilities are resolved only if
 * the plan uses asset allocation.
 */
import type { Plan } from '../model/planSchema.ts';
import { planUsesAssetAllocation, resolveAssetClassParams } from './assetClasses.ts';
import type { ClassShockConfig } from './classShocks.ts';
import { DEFAULT_RETURN_VOLATILITY_PCT } from './marketInputs.ts';
import type { LognormalConfig } from './parametricModels.ts';

type MarketFacts = Pick<Plan, 'accounts' | 'assumptions'>;

/** The default market of a plan: random, with the plan's own inflation and asset classes. */
export function buildLognormalModelConfigForPlan(
  plan: MarketFacts,
  returnVolPct = DEFAULT_RETURN_VOLATILITY_PCT,
): LognormalConfig {
  const { inflationPct } = plan.assumptions;
  // Spreading `false` adds nothing, so without allocations the key `classShocks` is absent, not
  // undefined.
  return {
    type: 'lognormal',
    inflationMeanPct: inflationPct,
    returnVolPct,
    ...(planUsesAssetAllocation(plan) && { classShocks: classShocksOf(plan) }),
  };
}

/**
 * Passes on volatilities alone, in percent.
 */
function classShocksOf({ assumptions }: MarketFacts): ClassShockConfig {
  const { usStocks, intlStocks, bonds, cash } = resolveAssetClassParams(
    assumptions.assetClassParams,
  );
  return {
    volatilityPctByClass: {
      usStocks: usStocks.volatilityPct,
      intlStocks: intlStocks.volatilityPct,
      bonds: bonds.volatilityPct,
      cash: cash.volatilityPct,
    },
  };
}
