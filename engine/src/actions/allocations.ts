/*
 * Puts the account allocations of different kinds of action into one form, a list in a fixed
 * order, so that the order in which they were entered does not matter.
 */
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import type {
  RetirementActionRequest,
  SourceAllocationRequest,
} from '../model/retirementActions.ts';

/** The allocations of an action, sorted by id. Empty for an action that names no accounts. */
export function canonicalAllocations(
  request: RetirementActionRequest,
): readonly SourceAllocationRequest[] {
  switch (request.kind) {
    case 'ordinaryWithdrawal':
    case 'rothConversion':
      return sortedAllocations(request.allocations);
    case 'qcd':
      return [request.allocation];
    default:
      return [];
  }
}

export function sortedAllocations(
  allocations: readonly SourceAllocationRequest[],
): SourceAllocationRequest[] {
  // Makes a new array and leaves the request's own untouched. Account ids decide only between
  // equal allocation ids, where the first comparison gives 0.
  return allocations.toSorted(
    (a, b) =>
      compareCodeUnits(a.allocationId, b.allocationId) ||
      compareCodeUnits(a.sourceAccountId, b.sourceAccountId),
  );
}
