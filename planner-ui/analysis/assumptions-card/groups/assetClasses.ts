/*
 * Describes the return, volatility and yields assumed for each asset class, after the plan's
 * overrides have been resolved into full parameters.
 */
import { planUsesAssetAllocation, resolveAssetClassParams } from '#engine/markets/assetClasses.ts';
import { ASSET_CLASS_IDS, type Plan } from '#engine/model/plan.ts';
import { type AssumptionGroup, pct } from '../assumptionRows.ts';

/**
 * The assumptions about each asset class. Null if no account uses asset classes and the plan has no
 * `assetClassParams`.
 */
export function assetClassGroup(plan: Plan): AssumptionGroup | null {
  const { assetClassParams } = plan.assumptions;
  // An `assetClassParams` object without entries still shows the group, with its rows marked as
  // published.
  if (assetClassParams === undefined && !planUsesAssetAllocation(plan)) return null;
  const params = resolveAssetClassParams(assetClassParams);
  return {
    id: 'asset-classes',
    label: 'Asset-class parameters',
    rows: ASSET_CLASS_IDS.map((id) => {
      // The resolved figures don't tell where they came from, so the provenance looks at the
      // plan's overrides. Changing just the return of bonds marks the whole bonds row as set by
      // the user.
      const { label, returnPct, volatilityPct, ...yields } = params[id];
      const { interestYieldPct, dividendYieldPct, qualifiedRatioPct } = yields;
      return {
        id,
        label,
        value: `${pct(returnPct)}/yr return · ${pct(volatilityPct)} volatility · yields ${pct(interestYieldPct)} interest / ${pct(dividendYieldPct)} dividends (${qualifiedRatioPct}% qualified)`,
        provenance: assetClassParams?.[id] ? 'user-set' : 'published-source',
      };
    }),
  };
}
