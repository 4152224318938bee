import { cloneJson, isPlainRecord, type JsonRecord, ownMember } from '../foundation/jsonValues.ts';
import { type PlanParse, parsePlan } from '../model/parsePlan.ts';
import type { Plan } from '../model/planSchema.ts';
import { markScenarioSharedIds } from './scenarioSharedIds.ts';

/** Members that no scenario of the older kind can replace. */
const PLAN_OWNED = [
  'schemaVersion',
  'id',
  'retirementActionEligibilityFacts',
  'retirementActionAnnualTaxFacts',
  'annualFederalTaxFacts',
  'scenarios',
] as const;

const NEVER_MERGED: ReadonlySet<string> = new Set(['__proto__', 'constructor', 'prototype']);

/** Applies a scenario of the older kind: a partial plan whose members replace the plan's. */
export function applyLegacyScenarioPatch(plan: Plan, patch: JsonRecord): PlanParse {
  const merged = legacyDeepMerge(plan, patch);
  for (const member of PLAN_OWNED) {
    if (plan[member] === undefined) delete merged[member];
    else merged[member] = plan[member];
  }
  const parse = parsePlan(merged);
  return parse.ok
    ? parse
    : { ok: false, issues: markScenarioSharedIds(plan, merged, parse.issues) };
}

/** Records merge member by member; everything else is replaced whole. */
export function deepMerge(base: unknown, patch: unknown): unknown {
  return isPlainRecord(base) && isPlainRecord(patch)
    ? legacyDeepMerge(base, patch)
    : copyWithoutAbsentMembers(patch);
}

export function legacyDeepMerge(base: JsonRecord, patch: JsonRecord): JsonRecord {
  const merged = { ...base };
  // A loop instead of recursion, because records can be nested to any depth.
  const open = [{ record: merged, changes: patch }];
  for (const { record, changes } of open) {
    for (const [name, value] of Object.entries(changes)) {
      if (NEVER_MERGED.has(name)) continue;
      const own = ownMember(record, name);
      if (value === undefined) {
        // A scenario that was not read from a file can delete a member by setting it to undefined.
        delete record[name];
      } else if (isPlainRecord(own) && isPlainRecord(value)) {
        const copy = { ...own };
        record[name] = copy;
        open.push({ record: copy, changes: value });
      } else {
        record[name] = copyWithoutAbsentMembers(value);
      }
    }
  }
  return merged;
}

/**
 * Copies a value without members that are undefined, because the plan's schema refuses those, even
 * where a member may be absent.
 */
function copyWithoutAbsentMembers(value: unknown): unknown {
  const copy = cloneJson(value);
  const open = [copy];
  for (const container of open) {
    if (!Array.isArray(container) && !isPlainRecord(container)) continue;
    for (const [name, member] of Object.entries(container)) {
      if (member !== undefined) open.push(member);
      else if (isPlainRecord(container)) delete container[name];
    }
  }
  return copy;
}
