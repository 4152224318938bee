import { cloneJson, isPlainRecord, type JsonRecord } from '../model/jsonValues.ts';
import { type Plan, type PlanParse, parsePlan } from '../model/planSchema.ts';
import { markScenarioSharedIds } from './scenarioSharedIds.ts';

const NEVER_MERGED: ReadonlySet<string> = new Set(['__proto__', 'constructor', 'prototype']);

/** Facts that a household asserts; a scenario never supplies them. */
const PLAN_OWNED = [
  'schemaVersion',
  'id',
  'retirementActionEligibilityFacts',
  'retirementActionAnnualTaxFacts',
  'annualFederalTaxFacts',
  'scenarios',
] as const;

/** Applies a scenario of the older kind: a partial plan whose members replace the plan's. */
export function applyLegacyScenarioPatch(plan: Plan, patch: JsonRecord): PlanParse {
  const merged: JsonRecord = { ...(deepMerge(plan, patch) as JsonRecord) };
  for (const member of PLAN_OWNED) {
    if (plan[member] === undefined) delete merged[member];
    else merged[member] = plan[member];
  }
  const parse = parsePlan(merged);
  if (parse.ok) return parse;
  return { ok: false, issues: markScenarioSharedIds(plan, merged, parse.issues) };
}

/** Records merge member by member; everything else is replaced whole. */
export function deepMerge(base: unknown, patch: unknown): unknown {
  if (!isPlainRecord(base) || !isPlainRecord(patch)) return cloneJson(patch);
  const merged: JsonRecord = { ...base };
  for (const [name, value] of Object.entries(patch)) {
    if (NEVER_MERGED.has(name)) continue;
    merged[name] = Object.hasOwn(base, name) ? deepMerge(base[name], value) : cloneJson(value);
  }
  return merged;
}
