import { compareCodeUnits } from '../../../foundation/codeUnitOrder.ts';
import type { Plan } from '../../../model/planSchema.ts';

/** Encodes an id as one segment of a cash-flow line's id, in which colons separate the segments. */
export function encodeCashFlowSegment(id: string): string {
  return encodeURIComponent(id.toWellFormed());
}

/** The ids that a plan's cash-flow lines may name. */
export function collectPlanCashFlowProducerIds({
  household,
  accounts,
  incomes,
  expenses,
  insurance,
  careEvents,
  incomeFloor,
  strategies,
}: Plan): string[] {
  const named = [
    ...household.people,
    ...accounts,
    ...incomes,
    ...expenses.oneTimeGoals,
    ...insurance,
    ...careEvents,
    ...(incomeFloor?.ladders ?? []),
  ];
  return [
    ...named.map(({ id }) => id),
    ...strategies.retirementActions.flatMap((action) => [
      action.actionId,
      ...('allocations' in action ? action.allocations : []).map(
        ({ allocationId }) => allocationId,
      ),
      ...('allocation' in action ? [action.allocation.allocationId] : []),
    ]),
  ];
}

/**
 * The segments that different ids share, sorted. This happens only with lone surrogates, because
 * all of them are encoded as the same replacement character.
 */
export function collidingEncodedCashFlowSegments(rawIds: readonly string[]): string[] {
  const owners = new Map<string, string>();
  const colliding = new Set<string>();
  for (const id of rawIds) {
    const segment = encodeCashFlowSegment(id);
    const owner = owners.get(segment);
    if (owner === undefined) owners.set(segment, id);
    else if (owner !== id) colliding.add(segment);
  }
  return [...colliding].sort(compareCodeUnits);
}
