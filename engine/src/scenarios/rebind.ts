import { cloneJson, isPlainRecord } from '../foundation/jsonValues.ts';
import { discardRetirementActionAnnualTaxFacts } from '../model/emptyPlan.ts';
import { parsePlan } from '../model/parsePlan.ts';
import type { Plan, Scenario } from '../model/planSchema.ts';
import {
  isScenarioPatchEnvelope,
  parseScenarioPatch,
  type ScenarioPatch,
  type ScenarioPatchParse,
} from './contract.ts';
import { createScenarioPatch, type ScenarioPatchMetadata } from './derivePatch.ts';
import { applyLegacyScenarioPatch } from './legacyOverride.ts';
import { parsedPlanSnapshotHash } from './planSnapshotHash.ts';

/**
 * Prepares a copy of a plan that has an id of its own. Its filing records are deleted and its
 * scenarios are rebound, because both name the plan for which they were made.
 */
export function boundToItself(copy: Plan): Plan {
  discardRetirementActionAnnualTaxFacts(copy);
  return rebindScenarioPatchesToPlan(copy);
}

/**
 * Returns the plan with another id, also in the scenarios and filing records that name the old one.
 * Nothing is lost, while `boundToItself` deletes the filing records. Returns the plan itself if it
 * has this id already.
 */
export function withPlanId(plan: Plan, id: string): Plan {
  if (plan.id === id) return plan;
  const renamed: Plan = { ...cloneJson(plan), id };
  const filingRecords =
    renamed.retirementActionAnnualTaxFacts?.ownedNonRothIraAnnualFilingSourceRecords ?? [];
  const bases = renamed.scenarios.map(({ patch }) => patch['base']).filter(isPlainRecord);
  for (const naming of [...filingRecords, ...bases] as { planId?: unknown }[]) {
    if (naming.planId === plan.id) naming.planId = id;
  }
  return rebindScenarioPatchesToPlan(renamed, { matchingPlanIdOnly: true });
}

export interface RebindingOptions {
  /** Rebinds only envelopes that name the plan's own id. */
  readonly matchingPlanIdOnly?: boolean;
  /** Rebinds only envelopes that name this schema version. */
  readonly matchingPlanSchemaVersion?: number;
}

/**
 * Updates the `base` of the plan's scenarios, so that it names the plan as it is now. Returns the
 * plan itself if it is invalid or no scenario qualifies.
 */
export function rebindScenarioPatchesToPlan(plan: Plan, options: RebindingOptions = {}): Plan {
  const envelopes = new Map<Scenario, ScenarioPatch>();
  for (const scenario of plan.scenarios) {
    const { patch } = scenario;
    const parse = isScenarioPatchEnvelope(patch) ? parseScenarioPatch(patch) : null;
    if (parse?.ok && qualifies(parse.patch, plan, options)) {
      envelopes.set(scenario, parse.patch);
    }
  }
  if (envelopes.size === 0) return plan;
  const parse = parsePlan(plan);
  if (!parse.ok) return plan;
  const base = {
    planId: plan.id,
    planSchemaVersion: plan.schemaVersion,
    snapshotHash: parsedPlanSnapshotHash(parse.plan),
  };
  const scenarios = plan.scenarios.map((scenario) => {
    const patch = envelopes.get(scenario);
    return patch === undefined ? scenario : { ...scenario, patch: { ...patch, base } };
  });
  return { ...plan, scenarios };
}

export interface ConvertedScenario {
  readonly scenarioId: string;
  readonly scenarioName: string;
}

/**
 * Turns older scenarios into envelopes if they delete a member by setting it to undefined, because
 * a file cannot contain such a member. Scenarios that cannot be applied stay as they are.
 */
export function convertUndefinedLegacyScenarioPatches(plan: Plan): {
  readonly plan: Plan;
  readonly converted: readonly ConvertedScenario[];
} {
  const converted: ConvertedScenario[] = [];
  const scenarios = plan.scenarios.map((scenario) => {
    if (!legacyPatchReliesOnUndefined(scenario.patch)) return scenario;
    const { id: scenarioId, name: scenarioName } = scenario;
    const creation = migrateLegacyScenarioPatch(plan, scenario.patch, {
      title: scenarioName,
      // No clock here: converting a plan twice must give the same plan.
      createdAtIso: plan.updatedAtIso,
      actor: { kind: 'legacy' },
    });
    if (!creation.ok || creation.patch.operations.length === 0) return scenario;
    converted.push({ scenarioId, scenarioName });
    return { ...scenario, patch: creation.patch };
  });
  return converted.length === 0 ? { plan, converted } : { plan: { ...plan, scenarios }, converted };
}

/** The envelope that says what a scenario of the older kind does to the plan. */
export function migrateLegacyScenarioPatch(
  basePlan: Plan,
  patch: Record<string, unknown>,
  metadata: ScenarioPatchMetadata,
): ScenarioPatchParse {
  if (isScenarioPatchEnvelope(patch)) return parseScenarioPatch(patch);
  // Scenarios do not depend on each other, and comparing them would throw if one contains something
  // other than JSON.
  const plan = { ...basePlan, scenarios: [] };
  const applied = applyLegacyScenarioPatch(plan, patch);
  return applied.ok ? createScenarioPatch(plan, applied.plan, metadata) : applied;
}

export function legacyPatchReliesOnUndefined(patch: unknown): boolean {
  if (!isPlainRecord(patch) || isScenarioPatchEnvelope(patch)) return false;
  const open: unknown[] = [patch];
  for (const container of open) {
    if (typeof container !== 'object' || container === null) continue;
    const members = Object.values(container);
    if (!Array.isArray(container) && members.includes(undefined)) return true;
    for (const member of members) open.push(member);
  }
  return false;
}

function qualifies(
  { base }: ScenarioPatch,
  plan: Plan,
  { matchingPlanIdOnly = false, matchingPlanSchemaVersion }: RebindingOptions,
): boolean {
  return (
    (!matchingPlanIdOnly || base.planId === plan.id) &&
    (matchingPlanSchemaVersion === undefined ||
      base.planSchemaVersion === matchingPlanSchemaVersion)
  );
}
