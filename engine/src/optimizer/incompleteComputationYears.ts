import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';

/**
 * The years, rising, in which some of the projections could not calculate a tax or a reverse
 * mortgage.
 */
export function incompleteComputationYears(...results: readonly ProjectionResult[]): number[] {
  const years = results
    .flatMap((result) => result.years)
    .filter(({ taxComputation, hecmComputation }) =>
      [taxComputation, hecmComputation].some((computation) => computation?.status === 'incomplete'),
    )
    .map(({ year }) => year);
  return [...new Set(years)].sort((a, b) => a - b);
}
