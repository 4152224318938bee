import type { Rng } from '../foundation/rng.ts';
import { ASSET_CLASS_IDS, type AssetClassId } from '../model/accountCommon.ts';
import { DEFAULT_CLASS_CORRELATIONS } from './assetClassDefaults.ts';

export interface ClassShockConfig {
  /** Standard deviations of a year's return, in percentage points. */
  readonly volatilityPctByClass: Readonly<Record<AssetClassId, number>>;
  /** Rows and columns in the order of `ASSET_CLASS_IDS`. */
  readonly correlations?: readonly (readonly number[])[];
}

/** For each class the shock of each year of a path, in percentage points. */
export type ClassSeries = Readonly<Record<AssetClassId, number[]>>;

/** Turns the factor of an asset class into its shock, in percentage points. */
export type ShockTransform = (factor: number, sigma: number, id: AssetClassId) => number;

export interface ClassShockSampler {
  /**
   * Writes the shocks of one year to `series`. The first class moves with `firstFactor`. For the
   * others, a call always draws three normals.
   */
  sampleYear(
    rng: Rng,
    firstFactor: number,
    series: ClassSeries,
    yearIndex: number,
    transform: ShockTransform,
    commonScale?: number,
  ): void;
}

/** Creates a sampler for the shocks of the asset classes. Null for a market without classes. */
export function makeClassShockSampler(
  config: ClassShockConfig | undefined,
): ClassShockSampler | null {
  if (config === undefined) return null;
  const cholesky = choleskyDecompose(config.correlations ?? DEFAULT_CLASS_CORRELATIONS);
  const classes = ASSET_CLASS_IDS.map((id, index) => ({
    id,
    sigma: checkedVolatilityPct(id, config.volatilityPctByClass[id]) / 100,
    loadings: cholesky[index]?.slice(0, index + 1) ?? [],
  }));
  const factors = classes.map(() => 0);
  return {
    sampleYear(rng, firstFactor, series, yearIndex, transform, commonScale = 1) {
      factors[0] = firstFactor;
      for (let index = 1; index < factors.length; index += 1) factors[index] = rng.nextNormal();
      for (const { id, sigma, loadings } of classes) {
        let factor = 0;
        for (let k = 0; k < loadings.length; k += 1) {
          factor += (loadings[k] ?? 0) * (factors[k] ?? 0);
        }
        series[id][yearIndex] = transform(factor * commonScale, sigma, id);
      }
    },
  };
}

function checkedVolatilityPct(id: AssetClassId, volatilityPct: number | undefined): number {
  if (volatilityPct === undefined || !Number.isFinite(volatilityPct) || volatilityPct < 0) {
    throw new RangeError(
      `Class volatility for ${id} must be a finite number of at least 0 percentage points; got ${volatilityPct ?? 'none'}.`,
    );
  }
  return volatilityPct;
}

/**
 * The lower triangle whose product with its transpose is the matrix: it turns independent normals
 * into correlated ones. Reads only the diagonal and what is below it.
 */
export function choleskyDecompose(matrix: readonly (readonly number[])[]): number[][] {
  const lower = matrix.map(() => matrix.map(() => 0));
  for (const [i, row] of lower.entries()) {
    for (const [j, other] of lower.slice(0, i + 1).entries()) {
      let sum = 0;
      for (let k = 0; k < j; k += 1) sum += (row[k] ?? 0) * (other[k] ?? 0);
      const rest = (matrix[i]?.[j] ?? Number.NaN) - sum;
      row[j] = i === j ? Math.sqrt(positivePivot(i, rest)) : rest / (other[j] ?? Number.NaN);
    }
  }
  return lower;
}

function positivePivot(row: number, pivot: number): number {
  if (!Number.isFinite(pivot) || pivot <= 0) {
    throw new RangeError(
      `Correlation matrix is not positive definite: the Cholesky pivot at row ${row} is ${pivot}, not a positive number.`,
    );
  }
  return pivot;
}

/** Turns a standard normal factor into a lognormal shock, which is zero on average. */
export function meanPreservingLognormalShockPct(factor: number, sigma: number): number {
  return (Math.exp(sigma * factor - sigma ** 2 / 2) - 1) * 100;
}

export function additiveShockPct(factor: number, sigma: number): number {
  return sigma * factor * 100;
}
