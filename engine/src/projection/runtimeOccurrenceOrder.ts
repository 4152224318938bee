import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import type { RuntimeOccurrence } from '../journal/runtimeJournal.ts';

/** The order of a year's published `runtimeOccurrences`. Null comes before any value. */
export function canonicalRuntimeOccurrenceOrder(
  left: RuntimeOccurrence,
  right: RuntimeOccurrence,
): number {
  return (
    compareCodeUnits(left.producerOccurrenceKey, right.producerOccurrenceKey) ||
    compareCodeUnits(left.kind, right.kind) ||
    left.grossAmountPlanDollars - right.grossAmountPlanDollars ||
    nullFirst(left.ownerPersonId, right.ownerPersonId, compareCodeUnits) ||
    nullFirst(left.sourceAccountId, right.sourceAccountId, compareCodeUnits) ||
    nullFirst(left.executionDate, right.executionDate, compareCodeUnits) ||
    nullFirst(left.executionSequence, right.executionSequence, (a, b) => a - b) ||
    nullFirst(left.movementAuthorityId, right.movementAuthorityId, compareCodeUnits)
  );
}

function nullFirst<Value>(
  left: Value | null,
  right: Value | null,
  compare: (left: Value, right: Value) => number,
): number {
  if (left === null || right === null) return Number(left !== null) - Number(right !== null);
  return compare(left, right);
}
