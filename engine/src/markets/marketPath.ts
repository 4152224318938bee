import type { AssetClassId } from '../model/accountCommon.ts';

/** The market of one run: for each projected year a figure in percentage points, the first year first. */
export interface MarketPath {
  /** Added to the return that an account expects, where it expects a single one and is not cash. */
  readonly returnShockPct: readonly number[];
  readonly inflationPct: readonly number[];
  /** Added to the return that is expected of a class. */
  readonly classReturnShockPct?: Readonly<Record<AssetClassId, readonly number[]>>;
}
