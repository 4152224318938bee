import type { Plan } from '../model/plan.ts';
import { planUsesAssetAllocation, resolveAssetClassParams } from './assetClasses.ts';
import type { ClassShockConfig } from './classShocks.ts';
import { DEFAULT_RETURN_VOLATILITY_PCT } from './marketInputs.ts';
import type { LognormalConfig } from './parametricModels.ts';

type MarketFacts = Pick<Plan, 'accounts' | 'assumptions'>;

/** The random market that a plan gets where nobody chose another. */
export function buildLognormalModelConfigForPlan(
  plan: MarketFacts,
  returnVolPct = DEFAULT_RETURN_VOLATILITY_PCT,
): LognormalConfig {
  const { inflationPct } = plan.assumptions;
  return {
    type: 'lognormal',
    inflationMeanPct: inflationPct,
    returnVolPct,
    ...(planUsesAssetAllocation(plan) && { classShocks: classShocksOf(plan) }),
  };
}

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
