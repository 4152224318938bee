import { isSameJson } from '#engine/foundation/canonicalJson.ts';
import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { ScenarioOperation } from '#engine/scenarios/contract.ts';
import { planDifference } from '#engine/scenarios/derivePatch.ts';
import { decodeScenarioPointer } from '#engine/scenarios/pointer.ts';
import { readScenarioValueState, removeAt, setAt } from '#engine/scenarios/valuesAtPaths.ts';

/**
 * The operations of a change, and those that undo it. They set only the values that differ, but
 * replace a list as a whole even if only one item differs.
 */
export interface AppliedChange {
  readonly operations: readonly ScenarioOperation[];
  readonly undo: readonly ScenarioOperation[];
}

export function changeBetween(before: Plan, after: Plan): AppliedChange {
  return { operations: planDifference(before, after), undo: planDifference(after, before) };
}

/** Changes `plan` itself, so pass a copy, or the draft that `update` passes to its callback. */
export function carryOut(plan: Plan, operations: readonly ScenarioOperation[]): void {
  const record = plan as unknown as JsonRecord;
  for (const operation of operations) {
    const segments = decodeScenarioPointer(operation.path) ?? [];
    if (operation.op === 'set') setAt(record, segments, operation.value);
    else removeAt(record, segments);
  }
}

/**
 * Whether the plan still holds the values that the operations replace. Otherwise they would
 * overwrite a later edit.
 */
export const canCarryOut = (plan: Plan, operations: readonly ScenarioOperation[]): boolean =>
  operations.every(({ path, before }) => isSameJson(readScenarioValueState(plan, path), before));
