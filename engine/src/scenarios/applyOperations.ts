/*
 * Applies a scenario's operations to a plan, or explains why they cannot be applied.
 * `conflictReport` first compares the patch with the untouched plan. If nothing conflicts, the
 * operations are carried out in order on a copy, which is then parsed, and the parsed plan is
 * checked for each operation's effect. A failure at any stage discards the copy, so callers get
 * either a complete valid plan or the reasons for the refusal. Patches without the envelope take a
 * separate path.
 */
import { isSameJson } from '../foundation/canonicalJson.ts';
import { cloneJson, type JsonRecord } from '../foundation/jsonValues.ts';
import { type PlanParse, parsePlan } from '../model/parsePlan.ts';
import type { Plan } from '../model/planSchema.ts';
import {
  isScenarioPatchEnvelope,
  parseScenarioPatch,
  type ScenarioOperation,
  type ScenarioPatch,
  type ScenarioValueState,
} from './contract.ts';
import { applyLegacyScenarioPatch } from './legacyOverride.ts';
import { scenarioPlanSnapshotHash } from './planSnapshotHash.ts';
import { byPath, decodeScenarioPointer } from './pointer.ts';
import { markScenarioSharedIds } from './scenarioSharedIds.ts';
import { assertNoArrayTraversal, removeAt, setAt, valueStateAt } from './valuesAtPaths.ts';

interface ScenarioConflict {
  readonly kind: 'plan-id' | 'plan-schema-version' | 'invalid-path' | 'value';
  readonly path: string;
  /**
   * Present where two values were compared, and missing for conflicts about the plan's id, its
   * schema version or a path that cannot be followed.
   */
  readonly expected?: ScenarioValueState;
  readonly actual?: ScenarioValueState;
  readonly message: string;
}

export interface ConflictReport {
  /**
   * False is not a conflict. A patch still applies to a plan that has changed elsewhere.
   */
  readonly baseSnapshotMatches: boolean;
  readonly conflicts: readonly ScenarioConflict[];
}

export type ScenarioApplication =
  | { readonly ok: true; readonly plan: Plan; readonly baseSnapshotMatches: boolean }
  | {
      readonly ok: false;
      readonly issues: readonly string[];
      /**
       * Empty if the patch could not be read or the edited plan is invalid for other reasons than
       * protected facts. `issues` then holds the explanation.
       */
      readonly conflicts: readonly ScenarioConflict[];
    };

/** The plan that a scenario's patch describes, whichever kind of patch it is. */
export function applyScenarioPatchInput(plan: Plan, patch: JsonRecord): PlanParse {
  if (!isScenarioPatchEnvelope(patch)) return applyLegacyScenarioPatch(plan, patch);
  const result = mutateOperations(plan, patch);
  return result.ok ? { ok: true, plan: result.plan } : { ok: false, issues: result.issues };
}

/** Parses a patch and applies all its operations, or none if one of them fails. */
export function mutateOperations(plan: Plan, patch: unknown): ScenarioApplication {
  const parse = parseScenarioPatch(patch);
  return parse.ok
    ? applyScenarioPatchDocument(plan, parse.patch)
    : { ok: false, issues: parse.issues, conflicts: [] };
}

export function applyScenarioPatchDocument(plan: Plan, patch: ScenarioPatch): ScenarioApplication {
  const { baseSnapshotMatches, conflicts } = conflictReport(plan, patch);
  if (conflicts.length > 0) return refused(conflicts);
  const edited: JsonRecord = cloneJson(plan);
  for (const operation of patch.operations) {
    // Can still fail after the conflict check. Setting a member below an absent object is no
    // conflict, since the value is absent as expected, but there is nothing to write it into.
    const message = perform(edited, operation);
    if (message !== null) return refused([{ kind: 'invalid-path', path: operation.path, message }]);
  }
  const parse = parsePlan(edited);
  if (!parse.ok) {
    // Protected facts are tried first, because they explain the failure better than the parser's
    // issues alone.
    return (
      protectedFactsConflict(edited, parse.issues) ?? {
        ok: false,
        issues: markScenarioSharedIds(plan, edited, parse.issues),
        conflicts: [],
      }
    );
  }
  const lost = firstLostEffect(parse.plan, patch.operations);
  return lost === null ? { ok: true, plan: parse.plan, baseSnapshotMatches } : refused([lost]);
}

/**
 * Checks whether a patch still fits the plan for which it was made, and lists where it does not.
 */
export function conflictReport(plan: Plan, patch: ScenarioPatch): ConflictReport {
  const conflicts: ScenarioConflict[] = [];
  const { planId, planSchemaVersion, snapshotHash } = patch.base;
  if (plan.id !== planId) {
    conflicts.push({ kind: 'plan-id', path: '/id', message: `patch targets plan "${planId}"` });
  }
  if (plan.schemaVersion !== planSchemaVersion) {
    conflicts.push({
      kind: 'plan-schema-version',
      path: '/schemaVersion',
      message: `patch targets plan schema ${planSchemaVersion}`,
    });
  }
  for (const operation of patch.operations) {
    const conflict = operationConflict(plan, operation);
    if (conflict !== null) conflicts.push(conflict);
  }
  // The hash is taken even if there are conflicts already, and it throws for a plan that does not
  // parse.
  return {
    baseSnapshotMatches: scenarioPlanSnapshotHash(plan) === snapshotHash,
    conflicts: conflicts.sort(byPath),
  };
}

function operationConflict(plan: Plan, operation: ScenarioOperation): ScenarioConflict | null {
  const { path, before } = operation;
  const segments = decodeScenarioPointer(path);
  if (segments === null) return { kind: 'invalid-path', path, message: 'invalid scenario path' };
  // Arrays are refused before the values are compared, so a path through a list is invalid even if
  // the value there is the expected one.
  const refusal = assertNoArrayTraversal(plan, segments);
  if (refusal !== null) return { kind: 'invalid-path', path, message: refusal };
  // For a patch that turns KY into OH, a plan with KY or OH passes, and one with IN is a conflict.
  const actual = valueStateAt(plan, segments);
  // It is no conflict if the value is already what the operation would make of it.
  if (isSameJson(actual, before) || isSameJson(actual, targetState(operation))) return null;
  return {
    kind: 'value',
    path,
    expected: before,
    actual,
    message: `value at "${path}" changed since the scenario was created`,
  };
}

function perform(edited: JsonRecord, operation: ScenarioOperation): string | null {
  const segments = decodeScenarioPointer(operation.path);
  if (segments === null) return 'invalid scenario path';
  return operation.op === 'set'
    ? setAt(edited, segments, operation.value)
    : removeAt(edited, segments);
}

/**
 * Returns a conflict for the first operation whose result is missing from the parsed plan, because
 * the schema dropped a member or filled in a default.
 */
function firstLostEffect(
  plan: Plan,
  operations: readonly ScenarioOperation[],
): ScenarioConflict | null {
  // Operations are compared with the final plan and not with the state right after each one. If a
  // later operation changed part of what an earlier one had set, the earlier one would count as
  // lost.
  for (const operation of operations) {
    const { path } = operation;
    const expected = targetState(operation);
    // The conflict check has already refused paths that cannot be decoded, so the fallback only
    // satisfies the type.
    const actual = valueStateAt(plan, decodeScenarioPointer(path) ?? []);
    if (!isSameJson(actual, expected)) {
      const message = `operation at "${path}" is not preserved by the plan schema`;
      return { kind: 'invalid-path', path, expected, actual, message };
    }
  }
  return null;
}

/**
 * Facts that a household asserts about itself. The texts name them in the message that refuses a
 * scenario because of them.
 */
const PROTECTED_FACTS = {
  retirementActionEligibilityFacts: 'retirement-action eligibility facts',
  retirementActionAnnualTaxFacts: 'retirement-action annual tax facts',
  annualFederalTaxFacts: 'annual federal-tax facts',
} as const;

/**
 * Refuses a scenario if only the plan's `PROTECTED_FACTS` make the edited plan invalid. Otherwise
 * returns null.
 */
function protectedFactsConflict(
  edited: JsonRecord,
  issues: readonly string[],
): ScenarioApplication | null {
  const facts = Object.entries(PROTECTED_FACTS).filter(([fact]) => Object.hasOwn(edited, fact));
  // A shallow copy is enough, as only top-level members are deleted. `edited` keeps its facts.
  const rest = { ...edited };
  for (const [fact] of facts) delete rest[fact];
  // If the plan is invalid even without the facts, the cause lies elsewhere and the parser's
  // issues have to speak for themselves.
  if (facts.length === 0 || !parsePlan(rest).ok) return null;
  // The dot or colon after the name keeps a fact from matching a longer name that starts the same
  // way.
  const named = facts.filter(([fact]) =>
    issues.some((issue) => issue.startsWith(`${fact}.`) || issue.startsWith(`${fact}:`)),
  );
  // If no issue begins with the name of a fact, all the facts that are present are reported.
  const conflicts = (named.length > 0 ? named : facts).map(
    ([fact, words]): ScenarioConflict => ({
      kind: 'value',
      path: `/${fact}`,
      message: `scenario operations conflict with protected ${words}`,
    }),
  );
  // The conflicts' messages come first and the parser's issues follow, so `issues` is longer than
  // `conflicts` here, unlike in `refused`.
  return { ok: false, issues: [...conflicts.map(({ message }) => message), ...issues], conflicts };
}

/**
 * A removal aims at absence, which differs from a value of null. This lets both kinds of operation
 * be compared with `valueStateAt` in the same way.
 */
function targetState(operation: ScenarioOperation): ScenarioValueState {
  return operation.op === 'set' ? { present: true, value: operation.value } : { present: false };
}

function refused(conflicts: readonly ScenarioConflict[]): ScenarioApplication {
  return { ok: false, issues: conflicts.map(({ message }) => message), conflicts };
}
