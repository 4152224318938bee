import type { MarketPath } from '../../markets/marketPath.ts';
import type { Assumptions } from '../../model/assumptions.ts';
import type { InflationPath } from '../../params/indexing.ts';

/** How prices grow over a run. Before its first year they grew as the plan assumes. */
export interface Prices {
  readonly inflFactorFrom: InflationPath;
  readonly healthInflFactorFrom: InflationPath;
  /** Inflation from a year to the next, as a fraction. */
  readonly inflRateAt: (year: number) => number;
}

export function pricesOfRun(
  { inflationPct, healthcareExtraInflationPct }: Assumptions,
  startYear: number,
  endYear: number,
  market: MarketPath | undefined,
): Prices {
  const last = market?.inflationPct.at(-1);
  const pctAt = (offset: number) => market?.inflationPct[offset] ?? last ?? inflationPct;
  const pathOf = (extraPct: number) =>
    pricePath(startYear, endYear, (inflationPct + extraPct) / 100, (offset) => {
      return (pctAt(offset) + extraPct) / 100;
    });
  return {
    inflFactorFrom: pathOf(0),
    healthInflFactorFrom: pathOf(healthcareExtraInflationPct),
    inflRateAt: (year) => pctAt(year - startYear) / 100,
  };
}

/**
 * Returns a function for the growth of prices between two years. It returns 1 if `toYear` is not
 * after `fromYear`, and prices stop growing after the run's last year.
 */
function pricePath(
  startYear: number,
  endYear: number,
  rateBefore: number,
  rateAt: (offset: number) => number,
): InflationPath {
  const series = [1];
  for (let offset = 0; offset < endYear - startYear; offset += 1) {
    series.push((series[offset] ?? 1) * (1 + rateAt(offset)));
  }
  const priceIn = (year: number) =>
    series[Math.min(Math.max(0, year - startYear), series.length - 1)] ?? 1;
  return (fromYear, toYear) => {
    if (toYear <= fromYear) return 1;
    const factor = priceIn(toYear) / priceIn(fromYear);
    return fromYear < startYear
      ? factor * (1 + rateBefore) ** (Math.min(toYear, startYear) - fromYear)
      : factor;
  };
}
