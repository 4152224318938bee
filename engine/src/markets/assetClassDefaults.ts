import type { AssetClassId } from '../model/accountCommon.ts';

/** In percent, except for the label. */
export interface AssetClassParams {
  readonly label: string;
  readonly returnPct: number;
  /** The standard deviation of a year's return. */
  readonly volatilityPct: number;
  readonly interestYieldPct: number;
  readonly dividendYieldPct: number;
  /** The part of the dividends that is taxed as qualified. */
  readonly qualifiedRatioPct: number;
}

export type AssetClassParamsById = Readonly<Record<AssetClassId, AssetClassParams>>;

export const DEFAULT_ASSET_CLASS_PARAMS: AssetClassParamsById = {
  usStocks: {
    label: 'US stocks',
    returnPct: 7,
    volatilityPct: 19.6,
    interestYieldPct: 0,
    dividendYieldPct: 1.5,
    qualifiedRatioPct: 95,
  },
  intlStocks: {
    label: 'International stocks',
    returnPct: 7,
    volatilityPct: 21,
    interestYieldPct: 0,
    dividendYieldPct: 3,
    qualifiedRatioPct: 70,
  },
  bonds: {
    label: 'Bonds',
    returnPct: 4,
    volatilityPct: 7.7,
    interestYieldPct: 4,
    dividendYieldPct: 0,
    qualifiedRatioPct: 0,
  },
  cash: {
    label: 'Cash',
    returnPct: 2.5,
    volatilityPct: 0.5,
    interestYieldPct: 2.5,
    dividendYieldPct: 0,
    qualifiedRatioPct: 0,
  },
};

/** Applies if neither an account nor its allocation has a ratio. */
export const DEFAULT_QUALIFIED_DIVIDEND_RATIO = 0.85;

/** Rows and columns in the order of `ASSET_CLASS_IDS`. */
export const DEFAULT_CLASS_CORRELATIONS: readonly (readonly number[])[] = [
  [1, 0.75, 0.1, 0],
  [0.75, 1, 0.1, 0],
  [0.1, 0.1, 1, 0.2],
  [0, 0, 0.2, 1],
];
