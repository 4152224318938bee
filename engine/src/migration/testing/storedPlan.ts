import type { JsonRecord } from '../../foundation/jsonValues.ts';
import type { Plan, Scenario } from '../../model/planSchema.ts';
import { changedPlan } from '../../model/testing/changedPlan.ts';
import { migratePlanToCurrent } from '../migratePlan.ts';
import type { PlanRepair } from '../planRepairs.ts';

/** The sample plan with the changes, frozen, so that writing to it throws. */
export function storedPlan(changes: JsonRecord = {}): JsonRecord {
  const document = changedPlan(changes) as JsonRecord;
  const open: unknown[] = [document];
  for (const value of open) {
    if (typeof value === 'object' && value !== null)
      open.push(...Object.values(Object.freeze(value)));
  }
  return document;
}

/** A scenario of the sample plan, as the given schema version stored it. */
export function storedScenario(
  planSchemaVersion: number,
  operations: readonly JsonRecord[],
  planId = 'plan',
): Scenario {
  return {
    id: 'scenario',
    name: 'Scenario',
    patch: {
      kind: 'corvanta.scenario-patch',
      version: 1,
      base: { planId, planSchemaVersion, snapshotHash: 'fnv1a64:0000000000000000' },
      title: 'Scenario',
      rationale: null,
      createdAtIso: '2026-01-01T00:00:00.000Z',
      actor: { kind: 'user' },
      operations,
    },
  };
}

/** The plan that a document opens as, with its repairs. */
export function openedPlan(document: unknown): { plan: Plan; repairs: readonly PlanRepair[] } {
  const result = migratePlanToCurrent(document);
  if (!result.ok) throw new Error(`the plan does not open: ${JSON.stringify(result)}`);
  return result;
}
