import type { Histogram } from '#engine/montecarlo/distribution.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';

interface HistogramBar {
  readonly label: string;
  readonly count: number;
}

/** A bar for each bin, or a single one where all paths ended with the same amount. */
export function histogramBars({
  counts,
  binCenters,
}: Pick<Histogram, 'counts' | 'binCenters'>): readonly HistogramBar[] {
  const [first] = binCenters;
  if (first !== undefined && binCenters.every((center) => center === first)) {
    return [
      { label: fmtMoneyCompact(first), count: counts.reduce((sum, count) => sum + count, 0) },
    ];
  }
  return binCenters.map((center, bin) => ({
    label: fmtMoneyCompact(center),
    count: counts[bin] ?? 0,
  }));
}
