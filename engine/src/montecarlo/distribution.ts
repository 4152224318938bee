export interface PercentileSet {
  readonly p10: number;
  readonly p50: number;
  readonly p90: number;
}

export interface Histogram {
  /** The smallest value, where the first bin begins. */
  readonly min: number;
  readonly binWidth: number;
  readonly counts: readonly number[];
  readonly binCenters: readonly number[];
}

export function ascending<T>(records: readonly T[], figure: (record: T) => number): Float64Array {
  const figures = new Float64Array(records.length);
  for (const [index, record] of records.entries()) figures[index] = figure(record);
  return figures.sort();
}

export function percentileSet(sorted: Float64Array): PercentileSet {
  return { p10: percentile(sorted, 10), p50: percentile(sorted, 50), p90: percentile(sorted, 90) };
}

/** Interpolates linearly between two neighbors in the list. Returns 0 for an empty list. */
export function percentile(sorted: Float64Array, p: number): number {
  const place = ((sorted.length - 1) * p) / 100;
  const below = Math.floor(place);
  const lower = sorted[below] ?? 0;
  const upper = sorted[below + 1] ?? lower;
  return lower + (upper - lower) * (place - below);
}

/** Bins of one width. Where all values are equal, the first bin holds them. */
export function histogramFor(sorted: Float64Array, bins: number): Histogram {
  const min = sorted[0] ?? 0;
  const range = (sorted.at(-1) ?? 0) - min;
  const binWidth = range > 0 ? range / bins : 1;
  const counts = new Array<number>(bins).fill(0);
  for (const value of sorted) {
    const bin = Math.min(bins - 1, Math.floor((value - min) / binWidth));
    counts[bin] = (counts[bin] ?? 0) + 1;
  }
  const binCenters = counts.map((_, bin) => (range > 0 ? min + (bin + 0.5) * binWidth : min));
  return { min, binWidth, counts, binCenters };
}

export function total<T>(records: readonly T[], figure: (record: T) => number): number {
  let sum = 0;
  for (const record of records) sum += figure(record);
  return sum;
}

/** Returns 0 if there are no records. */
export function mean<T>(records: readonly T[], figure: (record: T) => number): number {
  return records.length === 0 ? 0 : total(records, figure) / records.length;
}

/** The fraction of the records that pass a test. */
export function share<T>(records: readonly T[], test: (record: T) => boolean): number {
  return mean(records, (record) => (test(record) ? 1 : 0));
}
