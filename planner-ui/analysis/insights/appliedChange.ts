import { isSameJson } from '#engine/foundation/canonicalJson.ts';
import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { ScenarioOperation } from '#engine/scenarios/contract.ts';
import { planDifference } from '#engine/scenarios/derivePatch.ts';
import { decodeScenarioPointer } from '#engine/scenarios/pointer.ts';
import { readScenarioValueState, removeAt, setAt } from '#engine/scenarios/valuesAtPaths.ts';

/** What a change did to a plan, and what takes it back: nothing else of the plan is touched by either. */
export interface AppliedChange {
  readonly operations: readonly ScenarioOperation[];
  readonly undo: readonly ScenarioOperation[];
}

export function changeBetween(before: Plan, after: Plan): AppliedChange {
  return { operations: planDifference(before, after), undo: planDifference(after, before) };
}

/** Changes the plan itself, as the function that `update` takes may. */
export function carryOut(plan: Plan, operations: readonly ScenarioOperation[]): void {
  const record = plan as unknown as JsonRecord;
  for (const operation of operations) {
    const segments = decodeScenarioPointer(operation.path) ?? [];
    if (operation.op === 'set') setAt(record, segments, operation.value);
    else removeAt(record, segments);
  }
}

/** Whether the plan still holds what the operations start from: a later edit is not to be lost. */
export const canCarryOut = (plan: Plan, operations: readonly ScenarioOperation[]): boolean =>
  operations.every(({ path, before }) => isSameJson(readScenarioValueState(plan, path), before));
