/*
 * Times a withdrawal that empties the contributions and exactly six layers: 20,000 + 6 × 30,000 =
 * 200,000. The other four are carried over.
 */
import { type RothBasisState, splitRothWithdrawal } from './rothOrdering.ts';

const pool: RothBasisState = {
  contributionBasis: 20_000,
  conversionLayers: Array.from({ length: 10 }, (_, index) => ({
    year: 2026 + index,
    amount: 30_000,
    taxableAmount: 28_000,
  })),
  fiveYearPeriodStartYear: 2026,
};

export const benches = {
  'a Roth withdrawal out of ten conversions': () => splitRothWithdrawal(pool, 200_000, 2036, 58),
};
