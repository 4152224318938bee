import type {
  RelocationComparison,
  RelocationRow,
} from '#engine/compare/relocation/compareCandidates.ts';
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type { Option } from '../../kit/option.ts';

export type Ranking = 'lifetimeTax' | 'estate' | 'success';

const RANKINGS: readonly Option<Ranking>[] = [
  { value: 'lifetimeTax', label: 'Lifetime taxes & penalties (low to high)' },
  { value: 'estate', label: 'Ending after-tax estate (high to low)' },
  { value: 'success', label: 'Success rate (high to low)' },
];

type Markets = Pick<RelocationComparison, 'monteCarlo'>;

export const rankingsFor = ({ monteCarlo }: Markets): readonly Option<Ranking>[] =>
  RANKINGS.filter(({ value }) => value !== 'success' || monteCarlo !== null);

/**
 * Returns the chosen ranking. Without random markets, there are no success rates, so `lifetimeTax`
 * takes the place of `success`.
 */
export const rankingIn = ({ monteCarlo }: Markets, chosen: Ranking): Ranking =>
  chosen === 'success' && monteCarlo === null ? 'lifetimeTax' : chosen;

/** The plan first, then the other homes from the best to those that could not be priced. */
export function rankedRows(
  [baseline, ...others]: readonly RelocationRow[],
  ranking: Ranking,
): readonly RelocationRow[] {
  if (baseline === undefined) return [];
  const ranked = others.toSorted((a, b) => {
    const [first, second] = [rankKey(a, ranking), rankKey(b, ranking)];
    // Checked first because `Infinity - Infinity` is `NaN`.
    return first === second
      ? compareCodeUnits(a.destinationState, b.destinationState)
      : first - second;
  });
  return [baseline, ...ranked];
}

/** The lower, the better. */
function rankKey(row: RelocationRow, ranking: Ranking): number {
  if (row.error !== null) return Number.POSITIVE_INFINITY;
  switch (ranking) {
    case 'lifetimeTax':
      return row.lifetimeTaxesAndPenalties;
    case 'estate':
      return -row.endingAfterTaxEstate;
    case 'success':
      return -(row.successRate ?? -1);
  }
}
