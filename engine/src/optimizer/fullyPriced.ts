import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { incompleteComputationYears } from './incompleteComputationYears.ts';
import { hasNonActionableAca } from './nonActionableAca.ts';

/**
 * Whether all taxes, reverse mortgages and premium tax credits of the projections could be
 * calculated.
 */
export const isFullyPriced = (...results: readonly ProjectionResult[]): boolean =>
  incompleteComputationYears(...results).length === 0 && !results.some(hasNonActionableAca);
