import type { AssetClassId } from '../model/accountCommon.ts';

/** The market of one run: figures in percentage points, one for each year from the run's first. */
export interface MarketPath {
  /** Added to the expected return of an account, if it has a single one and is not cash. */
  readonly returnShockPct: readonly number[];
  readonly inflationPct: readonly number[];
  /** Added to the return that is expected of a class. */
  readonly classReturnShockPct?: Readonly<Record<AssetClassId, readonly number[]>>;
}
