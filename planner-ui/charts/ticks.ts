const MOST_YEARS = 8;
const MOST_AMOUNTS = 5;

/** The first year, followed by round years in steps of 1, 2, 5, 10 or 20. */
export function yearTicks(first: number, last: number): number[] {
  const step = [1, 2, 5, 10].find((years) => last - first < years * MOST_YEARS) ?? 20;
  const ticks = [first];
  for (let year = Math.ceil(first / step) * step; year <= last; year += step) {
    // Otherwise the year's label would overlap that of the first year.
    if (year - first >= step / 2) ticks.push(year);
  }
  return ticks;
}

/**
 * Ticks that cover 0 and the range from `lowest` to `highest`. Each step is 1, 2 or 5 times a power
 * of ten, so that labels need no rounding.
 */
export function amountTicks(highest: number, lowest = 0): number[] {
  const span = Math.max(highest, 0) - Math.min(lowest, 0);
  if (!(span > 0) || !Number.isFinite(span)) return [0];
  const power = 10 ** Math.floor(Math.log10(span / MOST_AMOUNTS));
  const step = power * ([1, 2, 5].find((size) => span <= size * power * MOST_AMOUNTS) ?? 10);
  const from = Math.floor(Math.min(lowest, 0) / step);
  const to = Math.ceil(Math.max(highest, 0) / step);
  return Array.from({ length: to - from + 1 }, (_, index) => (from + index) * step);
}

/** "$8M", "$250k": for ticks, whose steps are round. */
export function amountTick(amount: number): string {
  const size = Math.abs(amount);
  const [scale, suffix] =
    size >= 1e9 ? [1e9, 'B'] : size >= 1e6 ? [1e6, 'M'] : size >= 1e3 ? [1e3, 'k'] : [1, ''];
  // Removes the rounding errors that come from computing the ticks.
  return `${amount < 0 ? '−' : ''}$${Number((size / scale).toFixed(2))}${suffix}`;
}
