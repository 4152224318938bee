import * as z from 'zod';
import { idSchema, variants, wholeNumber } from '../model/fieldKinds.ts';
import { type PlanIssue, planIssueText } from '../model/planIssue.ts';
import { dangerousKeys, decodeScenarioPointer } from './pointer.ts';

export const SCENARIO_PATCH_KIND = 'corvanta.scenario-patch';
export const CURRENT_SCENARIO_PATCH_VERSION = 1;

/** Any JSON value without a member that records inherit. Checked by a loop: its depth has no limit. */
export const jsonValueSchema = z.unknown().superRefine((value, context) => {
  for (const { path, message } of jsonValueIssues(value)) {
    context.addIssue({ code: 'custom', path: [...path], message });
  }
});

export const scenarioPathSchema = z
  .string()
  .refine(
    (path) => decodeScenarioPointer(path) !== null,
    'expected a safe RFC 6901 pointer below an editable plan root',
  );

const presentValueSchema = z.strictObject({ present: z.literal(true), value: jsonValueSchema });

/** What stands, or does not stand, at a path. */
export const scenarioValueStateSchema = variants('present', [
  z.strictObject({ present: z.literal(false) }),
  presentValueSchema,
]);

/** One edit, with what it replaces. */
export const scenarioOperationSchema = variants('op', [
  z.strictObject({
    op: z.literal('set'),
    path: scenarioPathSchema,
    before: scenarioValueStateSchema,
    value: jsonValueSchema,
  }),
  z.strictObject({
    op: z.literal('remove'),
    path: scenarioPathSchema,
    before: presentValueSchema,
  }),
]);

export const scenarioPatchV1Schema = z.strictObject({
  kind: z.literal(SCENARIO_PATCH_KIND),
  version: z.literal(CURRENT_SCENARIO_PATCH_VERSION),
  base: z.strictObject({
    planId: idSchema,
    planSchemaVersion: wholeNumber(1),
    snapshotHash: z.string().regex(/^fnv1a64:[0-9a-f]{16}$/),
  }),
  title: z.string().min(1),
  rationale: z.string().min(1).nullable(),
  createdAtIso: z.iso.datetime({ offset: true }),
  actor: z.strictObject({
    kind: z.enum(['user', 'advisor', 'system', 'legacy']),
    id: z.exactOptional(idSchema),
    displayName: z.exactOptional(z.string().min(1)),
  }),
  operations: z.array(scenarioOperationSchema),
});

export type ScenarioValueState = z.output<typeof scenarioValueStateSchema>;
export type ScenarioOperation = z.output<typeof scenarioOperationSchema>;
export type ScenarioPatch = z.output<typeof scenarioPatchV1Schema>;

export type ScenarioPatchParse =
  | { readonly ok: true; readonly patch: ScenarioPatch }
  | { readonly ok: false; readonly issues: readonly string[] };

/** Reads a patch, its operations sorted by path, or says all that is wrong with it. Never throws. */
export function parseScenarioPatch(input: unknown): ScenarioPatchParse {
  const { success, data, error } = scenarioPatchV1Schema.safeParse(input);
  if (!success) return { ok: false, issues: error.issues.map(planIssueText) };
  const operations = data.operations.toSorted(byPath);
  const overlaps = operations.flatMap(({ path }, index) => {
    const before = operations[index - 1]?.path;
    const overlapping = before !== undefined && (path === before || path.startsWith(`${before}/`));
    return overlapping ? [`operations overlap at "${before}" and "${path}"`] : [];
  });
  return overlaps.length > 0
    ? { ok: false, issues: overlaps }
    : { ok: true, patch: { ...data, operations } };
}

/** Whether a scenario's patch is an envelope, sound or not, or a record of an older kind. */
export function isScenarioPatchEnvelope(input: unknown): boolean {
  if (typeof input !== 'object' || input === null || Array.isArray(input)) return false;
  if ('kind' in input) return true;
  return 'base' in input && 'operations' in input && ('version' in input || 'actor' in input);
}

function byPath(a: ScenarioOperation, b: ScenarioOperation): number {
  return a.path < b.path ? -1 : a.path > b.path ? 1 : 0;
}

/** A record or list on the way down, with the way up to name its place. */
interface Container {
  readonly value: object;
  readonly name: PropertyKey | null;
  readonly parent: Container | null;
}

function jsonValueIssues(value: unknown): PlanIssue[] {
  const issues: PlanIssue[] = [];
  const containers: Container[] = [];
  const visit = (member: unknown, name: PropertyKey | null, parent: Container | null) => {
    if (typeof member === 'object' && member !== null) {
      containers.push({ value: member, name, parent });
    } else if (!isJsonScalar(member)) {
      issues.push({ path: pathTo(name, parent), message: 'Invalid input' });
    }
  };
  visit(value, null, null);
  // The list grows while it is walked.
  for (const container of containers) {
    const isList = Array.isArray(container.value);
    for (const [name, member] of Object.entries(container.value)) {
      if (!isList && dangerousKeys.has(name)) {
        issues.push({ path: pathTo(name, container), message: `reserved object key "${name}"` });
      }
      visit(member, name, container);
    }
  }
  return issues;
}

function isJsonScalar(value: unknown): boolean {
  if (typeof value === 'number') return Number.isFinite(value);
  return value === null || typeof value === 'string' || typeof value === 'boolean';
}

function pathTo(name: PropertyKey | null, parent: Container | null): PropertyKey[] {
  const path = name === null ? [] : [name];
  for (let above = parent; above !== null; above = above.parent) {
    if (above.name !== null) path.unshift(above.name);
  }
  return path;
}
