import type { AssetClassId } from '../model/accountCommon.ts';

/**
 * The market of one run: for each projected year a figure in percentage points, the first year
 * first.
 */
export interface MarketPath {
  /** Added to the expected return of an account, if it has a single one and is not cash. */
  readonly returnShockPct: readonly number[];
  readonly inflationPct: readonly number[];
  /** Added to the return that is expected of a class. */
  readonly classReturnShockPct?: Readonly<Record<AssetClassId, readonly number[]>>;
}
