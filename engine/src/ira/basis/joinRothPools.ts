import { rothFiveYearPeriodAfterTreatAsOwn } from './rothFiveYearPeriod.ts';
import type { RothBasisState } from './rothOrdering.ts';

export const NO_ROTH_IRAS: Readonly<RothBasisState> = {
  contributionBasis: 0,
  conversionLayers: [],
  fiveYearPeriodStartYear: null,
};

/**
 * Joins a survivor's own Roth IRAs with those of the late spouse. The five-year period that began
 * earlier applies to all of them. If one of the two periods is not tracked, the joint one is not
 * either.
 */
export function joinRothPools(
  own: Readonly<RothBasisState>,
  left: Readonly<RothBasisState>,
): RothBasisState {
  const { fiveYearPeriodStartYear: leftStart } = left;
  const start =
    typeof leftStart === 'number'
      ? rothFiveYearPeriodAfterTreatAsOwn(own.fiveYearPeriodStartYear, leftStart)
      : leftStart === null
        ? own.fiveYearPeriodStartYear
        : undefined;
  return {
    contributionBasis: own.contributionBasis + left.contributionBasis,
    conversionLayers: [...own.conversionLayers, ...left.conversionLayers].toSorted(
      (a, b) => a.year - b.year,
    ),
    ...(start !== undefined && { fiveYearPeriodStartYear: start }),
  };
}
