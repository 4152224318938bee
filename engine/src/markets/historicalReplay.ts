import { HISTORICAL_YEARS, type HistoricalYear } from './historicalYears.ts';
import type { MarketPath } from './marketPath.ts';

export interface ReplayConfig {
  /** The part of the replayed portfolio that is in stocks. The rest is in bonds. */
  readonly equityWeightPct?: number;
  /** Whether the asset classes have shocks of their own. */
  readonly classShocks?: boolean;
}

/**
 * Turns places in `HISTORICAL_YEARS` into the market that those years make. A year's shock is its
 * distance from the mean of all years, so that a plan's own expected returns stay in the middle. If
 * `centered` is false, it is the whole return.
 */
export function historicalReplay(
  { equityWeightPct = 60, classShocks = false }: ReplayConfig,
  centered = true,
): (positions: readonly number[]) => MarketPath {
  const portfolio = shocksPct(equityWeightPct, centered);
  const stocks = shocksPct(100, centered);
  const bonds = shocksPct(0, centered);
  const inflation = HISTORICAL_YEARS.map((year) => year.inflationPct);
  return (positions) => {
    const path = {
      returnShockPct: inTurn(portfolio, positions),
      inflationPct: inTurn(inflation, positions),
    };
    if (!classShocks) return path;
    const usStocks = inTurn(stocks, positions);
    const classReturnShockPct = {
      usStocks,
      intlStocks: usStocks,
      bonds: inTurn(bonds, positions),
      cash: positions.map(() => 0),
    };
    return { ...path, classReturnShockPct };
  };
}

function shocksPct(equityWeightPct: number, centered: boolean): readonly number[] {
  const mean = centered ? meanPortfolioReturnPct(equityWeightPct) : 0;
  return HISTORICAL_YEARS.map((year) => portfolioReturnPct(year, equityWeightPct) - mean);
}

function meanPortfolioReturnPct(equityWeightPct: number): number {
  let sum = 0;
  for (const year of HISTORICAL_YEARS) sum += portfolioReturnPct(year, equityWeightPct);
  return sum / HISTORICAL_YEARS.length;
}

function portfolioReturnPct(
  { stocksPct, bondsPct }: HistoricalYear,
  equityWeightPct: number,
): number {
  const stocks = equityWeightPct / 100;
  return stocks * stocksPct + (1 - stocks) * bondsPct;
}

function inTurn(figures: readonly number[], positions: readonly number[]): number[] {
  return positions.map((position) => figures[position] ?? Number.NaN);
}
