import { isSameJson } from '../foundation/canonicalJson.ts';
import { cloneJson, isPlainRecord, ownMember } from '../foundation/jsonValues.ts';
import { parsePlan } from '../model/parsePlan.ts';
import type { Plan } from '../model/planSchema.ts';
import {
  CURRENT_SCENARIO_PATCH_VERSION,
  parseScenarioPatch,
  SCENARIO_PATCH_KIND,
  type ScenarioOperation,
  type ScenarioPatch,
  type ScenarioPatchParse,
  type ScenarioValueState,
} from './contract.ts';
import { parsedPlanSnapshotHash } from './planSnapshotHash.ts';
import { editableRoots, encodeScenarioPointer } from './pointer.ts';

export interface ScenarioPatchMetadata {
  readonly title: string;
  readonly rationale?: string | null;
  readonly createdAtIso: string;
  readonly actor: ScenarioPatch['actor'];
}

/**
 * The members of a plan that operations of a scenario cannot change. Add each new member of the
 * plan here or to `editableRoots`.
 */
const OUTSIDE_SCENARIOS: Readonly<
  Record<Exclude<keyof Plan, (typeof editableRoots)[number]>, 'identity' | 'recordedFacts'>
> = {
  schemaVersion: 'identity',
  id: 'identity',
  name: 'identity',
  origin: 'identity',
  exampleSourceId: 'identity',
  createdAtIso: 'identity',
  updatedAtIso: 'identity',
  scenarios: 'identity',
  retirementActionEligibilityFacts: 'recordedFacts',
  retirementActionAnnualTaxFacts: 'recordedFacts',
  annualFederalTaxFacts: 'recordedFacts',
  stateTaxFacts: 'recordedFacts',
  inheritedRothTaxCharacterPools: 'recordedFacts',
  employerElectiveDeferralHistory: 'recordedFacts',
};

const membersOutside = (kind: 'identity' | 'recordedFacts') =>
  (Object.keys(OUTSIDE_SCENARIOS) as (keyof typeof OUTSIDE_SCENARIOS)[]).filter(
    (member) => OUTSIDE_SCENARIOS[member] === kind,
  );

/**
 * Members about a plan as a whole, such as its id, name and scenarios. Of these, only `origin`
 * affects a projection's figures: the examples of the library start in a fixed year.
 */
export const PROTECTED_FIELDS = membersOutside('identity');

/**
 * Members with facts that the household has recorded. Scenario operations never change them, but a
 * scenario of the older kind can change some.
 */
export const RECORDED_FACTS = membersOutside('recordedFacts');

/**
 * Creates the patch that turns one plan into another. Lists are replaced whole. Changes of
 * `RECORDED_FACTS` are left out, and refused if there are no others.
 */
export function createScenarioPatch(
  basePlan: unknown,
  editedPlan: unknown,
  { title, rationale = null, createdAtIso, actor }: ScenarioPatchMetadata,
): ScenarioPatchParse {
  const base = parsePlan(basePlan);
  const edited = parsePlan(editedPlan);
  if (!base.ok || !edited.ok) {
    const issuesOf = (parse: typeof base, side: string) =>
      parse.ok ? [] : parse.issues.map((issue) => `${side}: ${issue}`);
    return { ok: false, issues: [...issuesOf(base, 'base'), ...issuesOf(edited, 'edited')] };
  }
  const differs = (member: keyof Plan) => !isSameJson(base.plan[member], edited.plan[member]);
  const differing = PROTECTED_FIELDS.filter(differs);
  if (differing.length > 0) {
    return { ok: false, issues: differing.map((field) => `protected field "${field}" differs`) };
  }
  const operations = planDifference(base.plan, edited.plan);
  if (operations.length === 0 && RECORDED_FACTS.some(differs)) {
    return {
      ok: false,
      issues: [
        'Only recorded facts were changed. They belong to the plan: no scenario can hold them.',
      ],
    };
  }
  return parseScenarioPatch({
    kind: SCENARIO_PATCH_KIND,
    version: CURRENT_SCENARIO_PATCH_VERSION,
    base: {
      planId: base.plan.id,
      planSchemaVersion: base.plan.schemaVersion,
      snapshotHash: parsedPlanSnapshotHash(base.plan),
    },
    title,
    rationale,
    createdAtIso,
    actor,
    operations,
  });
}

/**
 * Whether a variant differs from its plan at most in `PROTECTED_FIELDS`. Both then have the same
 * results if they are projected from the same year.
 */
export function scenarioChangesNothing(base: Plan, variant: Plan): boolean {
  const anyPlan = Object.fromEntries(PROTECTED_FIELDS.map((field) => [field, null]));
  return isSameJson({ ...base, ...anyPlan }, { ...variant, ...anyPlan });
}

/** The operations that turn `base` into `edited`, in the sections that scenarios may change. */
export function planDifference(base: Plan, edited: Plan): ScenarioOperation[] {
  const operations: ScenarioOperation[] = [];
  for (const root of editableRoots) diffNode(base[root], edited[root], [root], operations);
  return operations;
}

/**
 * Adds the operations that turn one value into the other; undefined stands for an absent member.
 */
export function diffNode(
  base: unknown,
  edited: unknown,
  segments: readonly string[],
  operations: ScenarioOperation[],
): void {
  if (isPlainRecord(base) && isPlainRecord(edited)) {
    const names = new Set([...Object.keys(base), ...Object.keys(edited)]);
    for (const name of [...names].sort()) {
      diffNode(ownMember(base, name), ownMember(edited, name), [...segments, name], operations);
    }
    return;
  }
  if (isSameJson(base, edited)) return;
  const path = encodeScenarioPointer(segments);
  const before: ScenarioValueState =
    base === undefined ? { present: false } : { present: true, value: cloneJson(base) };
  if (edited !== undefined) {
    operations.push({ op: 'set', path, before, value: cloneJson(edited) });
  } else if (before.present) {
    operations.push({ op: 'remove', path, before });
  }
}
