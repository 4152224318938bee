import type { Rng } from '../foundation/rng.ts';
import {
  type ClassSeries,
  type ClassShockConfig,
  makeClassShockSampler,
  type ShockTransform,
} from './classShocks.ts';
import type { MarketModel } from './marketModel.ts';

export interface MarketYear {
  readonly returnShockPct: number;
  readonly inflationPct: number;
  /** The standard normal behind the return, with which the asset classes move. */
  readonly market: number;
  readonly classShockPct: ShockTransform;
  /** Stretches the factors of all classes alike. */
  readonly classScale?: number;
}

/**
 * A market whose years follow from a formula. `openPath` starts a path and returns the function
 * that draws its years. In each year, the random numbers for asset classes are drawn last.
 */
export function yearByYear(
  classShocks: ClassShockConfig | undefined,
  openPath: (rng: Rng) => (yearIndex: number) => MarketYear,
): MarketModel {
  const classes = makeClassShockSampler(classShocks);
  return {
    generatePath(rng, yearCount) {
      const returnShockPct: number[] = [];
      const inflationPct: number[] = [];
      const series: ClassSeries = { usStocks: [], intlStocks: [], bonds: [], cash: [] };
      const drawYear = openPath(rng);
      for (let index = 0; index < yearCount; index += 1) {
        const year = drawYear(index);
        returnShockPct.push(year.returnShockPct);
        inflationPct.push(year.inflationPct);
        classes?.sampleYear(rng, year.market, series, index, year.classShockPct, year.classScale);
      }
      if (classes === null) return { returnShockPct, inflationPct };
      return { returnShockPct, inflationPct, classReturnShockPct: series };
    },
  };
}
