import type { YearResult } from '#engine/projection/yearResult.ts';

interface BucketRow {
  readonly year: number;
  /** What the year needs from savings, beyond its income. */
  readonly need: number;
  /** The last bucket holds what the other buckets leave. */
  readonly buckets: readonly number[];
  readonly investableTotal: number;
}

type LensYear = Pick<YearResult, 'year' | 'netPortfolioNeed' | 'investableTotal'>;

/**
 * Divides each year's savings into buckets. As far as the savings suffice, the first bucket pays
 * for the first years from that year on, the second for the years after them, and so on. `spans`
 * has the number of years for each bucket but the last, which holds the rest.
 */
export function bucketLens(
  { years }: { readonly years: readonly LensYear[] },
  spans: readonly number[],
): readonly BucketRow[] {
  for (const span of spans) {
    if (Number.isInteger(span) && span > 0) continue;
    throw new RangeError(`A bucket span must be a positive whole number of years; got ${span}.`);
  }
  const needs = years.map(({ year, netPortfolioNeed }) => {
    if (Number.isFinite(netPortfolioNeed)) return netPortfolioNeed;
    throw new RangeError(
      `Projection year ${year} publishes no finite netPortfolioNeed, so it cannot be read as buckets.`,
    );
  });
  return years.map(({ year, investableTotal }, index) => {
    let remaining = investableTotal;
    let from = index;
    const filled = spans.map((span) => {
      const need = needs.slice(from, from + span).reduce((sum, amount) => sum + amount, 0);
      const amount = Math.min(remaining, need);
      from += span;
      remaining -= amount;
      return amount;
    });
    return { year, need: needs[index] ?? 0, buckets: [...filled, remaining], investableTotal };
  });
}
