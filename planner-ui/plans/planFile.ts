import { CURRENT_PLAN_SCHEMA_VERSION, type Plan } from '#engine/model/plan.ts';
import { convertUndefinedLegacyScenarioPatches } from '#engine/scenarios/patch.ts';
import { ENGINE_VERSION } from '#engine/version.ts';

/**
 * The text of a plan file: the plan, the first year of its projection, and the versions of the
 * plan's schema and of the engine.
 */
export function serializeSinglePlan(plan: Plan, startYear: number): string {
  const file = {
    plan: jsonSafePlan(plan),
    startYear,
    schemaVersion: CURRENT_PLAN_SCHEMA_VERSION,
    engineVersion: ENGINE_VERSION,
  };
  return JSON.stringify(file, null, 2);
}

/** Converts scenarios that would lose some of their changes if the plan were written as JSON. */
export function jsonSafePlan(plan: Plan): Plan {
  return convertUndefinedLegacyScenarioPatches(plan).plan;
}
