import type { AssetClassParamsById } from '../../../markets/assetClassDefaults.ts';
import { driftWeights, type WeightVector } from '../../../markets/assetClasses.ts';
import { ASSET_CLASS_IDS } from '../../../model/accountCommon.ts';
import type { DistributedYield } from '../income/distributedYield.ts';
import type { AllocationTrack, BalanceRow } from '../passState.ts';

export interface GrowthYear {
  readonly balances: readonly BalanceRow[];
  readonly allocationTrack: readonly (AllocationTrack | null)[];
  /** Keyed by the row's place in `balances`. */
  readonly distributedYieldByBalanceIndex: ReadonlyMap<number, DistributedYield>;
  readonly classParams: AssetClassParamsById;
  readonly defaultReturnPct: number;
  /**
   * Percentage points that the market adds to the return of accounts without asset classes, except
   * cash. `classShockAt` returns those for one asset class.
   */
  readonly returnShockAt: (year: number) => number;
  readonly classShockAt: (year: number, classIndex: number) => number;
  readonly year: number;
}

export interface GrownRow {
  readonly marketClosingBalance: number;
  readonly reinvestedYield: number;
  /** Absent where the row has a single expected return. */
  readonly driftedWeights?: WeightVector;
}

export interface AccountGrowth {
  readonly rows: readonly GrownRow[];
  /** Includes what was paid out during the year. */
  readonly priorYearPortfolioReturnPct: number;
}

/**
 * Computes how each balance grows in a year. Yields that an account has paid out do not add to its
 * growth.
 */
export function annualPostSolveAccountGrowth(growth: GrowthYear): AccountGrowth {
  const classRates = ASSET_CLASS_IDS.map(
    (id, index) => growth.classParams[id].returnPct + growth.classShockAt(growth.year, index),
  );
  const shockPct = growth.returnShockAt(growth.year);
  let opening = 0;
  let earned = 0;
  const rows = growth.balances.map(({ account, balance }, index): GrownRow => {
    const track = growth.allocationTrack[index];
    const paidOut =
      account.type === 'taxable' ? growth.distributedYieldByBalanceIndex.get(index) : undefined;
    const rate = track
      ? blend(track.weights, classRates)
      : singleReturnPct(account, growth.defaultReturnPct, shockPct);
    opening += balance;
    earned += balance * rate;
    return {
      marketClosingBalance:
        balance * Math.max(0, 1 + (rate - (paidOut?.distributedYieldPct ?? 0)) / 100),
      reinvestedYield: paidOut?.reinvest ? Math.max(0, paidOut.gross) : 0,
      ...(track && { driftedWeights: driftWeights(track.weights, classRates) }),
    };
  });
  return { rows, priorYearPortfolioReturnPct: opening === 0 ? 0 : earned / opening };
}

/** The return of an account without asset classes. Cash does not follow the market. */
function singleReturnPct(
  account: BalanceRow['account'],
  defaultReturnPct: number,
  shockPct: number,
): number {
  const expected = account.annualReturnPct ?? defaultReturnPct;
  return account.type === 'cash' ? expected : expected + shockPct;
}

function blend(weights: WeightVector, rates: readonly number[]): number {
  let blended = 0;
  for (const [index, rate] of rates.entries()) blended += rate * (weights[index] ?? 0);
  return blended;
}
