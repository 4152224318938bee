/** The default of `returnVolPct` and `baseReturnVolPct` in `parametricModels.ts`. */
export const DEFAULT_RETURN_VOLATILITY_PCT = 12;

const DEFAULT_RETURN_INFLATION_CORRELATION = 0;

export function returnVolatility(label: string, valuePct: number | undefined): number {
  return volatilityInput(label, valuePct, DEFAULT_RETURN_VOLATILITY_PCT);
}

export function volatilityInput(
  label: string,
  valuePct: number | undefined,
  fallbackPct: number,
): number {
  const volatilityPct = valuePct ?? fallbackPct;
  if (!Number.isFinite(volatilityPct) || volatilityPct < 0) {
    throw new RangeError(`${label} must be a finite number of at least 0; got ${volatilityPct}.`);
  }
  return volatilityPct;
}

export function returnInflationCorrelation(modelLabel: string, value: number | undefined): number {
  const correlation = value ?? DEFAULT_RETURN_INFLATION_CORRELATION;
  return requireInRange(`${modelLabel} correlation`, correlation, -1, 1);
}

export function requireInRange(label: string, value: number, lo: number, hi: number): number {
  if (!(value >= lo && value <= hi)) {
    throw new RangeError(`${label} must be a number from ${lo} to ${hi}; got ${value}.`);
  }
  return value;
}

export interface InflationConfig {
  readonly inflationMeanPct: number;
  readonly inflationVolPct?: number;
}

/** The default standard deviation of a year's inflation, in percentage points. */
export const INFLATION_VOLATILITY_PCT = 1.5;

export function inflationVolatility(label: string, { inflationVolPct }: InflationConfig): number {
  return volatilityInput(`${label} inflationVolPct`, inflationVolPct, INFLATION_VOLATILITY_PCT);
}

/** Inflation that is moved in part by the market's factor, in part by one of its own. */
export function inflationAround(meanPct: number, volatilityPct: number, correlation: number) {
  const ownPart = Math.sqrt(1 - correlation ** 2);
  return (market: number, own: number) =>
    meanPct + volatilityPct * (correlation * market + ownPart * own);
}
