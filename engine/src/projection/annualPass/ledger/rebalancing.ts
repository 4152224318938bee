import {
  rebalanceTurnoverFraction,
  targetWeightsAt,
  type WeightVector,
} from '../../../markets/assetClasses.ts';
import type { PassState } from '../passState.ts';
import { aggregateBasisSale } from './aggregateBasisSale.ts';
import type { RebalancingGainSite } from './cashFlowYearSites.ts';

/** What one row of `balances` does to return to its target allocation. */
export type RebalanceRow =
  | { readonly kind: 'none' }
  | { readonly kind: 'retarget'; readonly accountId: string; readonly targetWeights: WeightVector }
  | {
      readonly kind: 'sale';
      readonly accountId: string;
      readonly targetWeights: WeightVector;
      readonly realizedCapitalGainOrLoss: number;
      readonly closingCostBasis: number;
      readonly record: RebalancingGainSite;
    };

/** A turnover up to this fraction counts as none. */
const NO_TURNOVER = 1e-9;

/**
 * Plans a year's rebalancing, row by row. Only in taxable accounts does it count as a sale with a
 * gain or loss.
 */
export function annualRebalanceToTarget(
  { balances, allocationTrack }: Readonly<Pick<PassState, 'balances' | 'allocationTrack'>>,
  year: number,
  startYear: number,
): RebalanceRow[] {
  return balances.map(({ account, balance, costBasis }, index) => {
    const track = allocationTrack[index] ?? null;
    if (year <= startYear || track === null || track.policy.rebalancing === 'none') {
      return { kind: 'none' };
    }
    const accountId = account.id;
    const targetWeights = targetWeightsAt(track.policy, year);
    const turnover = rebalanceTurnoverFraction(track.weights, targetWeights);
    if (account.type !== 'taxable' || balance <= 0 || turnover <= NO_TURNOVER) {
      return { kind: 'retarget', accountId, targetWeights };
    }
    const saleProceeds = Math.min(balance, turnover * balance);
    const { realizedCapitalGainOrLoss, remainingCostBasis } = aggregateBasisSale({
      openingFairMarketValue: balance,
      openingCostBasis: costBasis,
      saleProceeds,
    });
    return {
      kind: 'sale',
      accountId,
      targetWeights,
      realizedCapitalGainOrLoss,
      // The proceeds buy the other classes at once.
      closingCostBasis: remainingCostBasis + saleProceeds,
      record: { accountId, realizedCapitalGainOrLoss },
    };
  });
}
