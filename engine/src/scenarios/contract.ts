import * as z from 'zod';
import { isJsonScalar, isPlainRecord } from '../foundation/jsonValues.ts';
import { idSchema, variants, wholeNumber } from '../model/fieldKinds.ts';
import type { PlanIssue } from '../model/planIssue.ts';
import { readStored } from '../model/readStored.ts';
import { byPath, dangerousKeys, decodeScenarioPointer } from './pointer.ts';

export const SCENARIO_PATCH_KIND = 'corvanta.scenario-patch';
export const CURRENT_SCENARIO_PATCH_VERSION = 1;

/**
 * Any JSON value without `dangerousKeys`. It is checked in a loop instead of recursively, because
 * its depth has no limit.
 */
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

/** A value at a path, or the fact that there is none. */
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

/** A fingerprint as `textFingerprint` returns it. */
export const fingerprintSchema = z.string().regex(/^fnv1a64:[0-9a-f]{16}$/);

export const scenarioPatchV1Schema = z.strictObject({
  kind: z.literal(SCENARIO_PATCH_KIND),
  version: z.literal(CURRENT_SCENARIO_PATCH_VERSION),
  base: z.strictObject({
    planId: idSchema,
    planSchemaVersion: wholeNumber(1),
    snapshotHash: fingerprintSchema,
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

/**
 * Reads a patch and sorts its operations by path, or says what is wrong with it. Throws only if
 * `readStored` does.
 */
export function parseScenarioPatch(input: unknown): ScenarioPatchParse {
  const read = readStored(scenarioPatchV1Schema, input);
  if (!read.ok) return read;
  const operations = read.value.operations.toSorted(byPath);
  const overlaps = operations.flatMap(({ path }, index) => {
    const before = operations[index - 1]?.path;
    const overlapping = before !== undefined && (path === before || path.startsWith(`${before}/`));
    return overlapping ? [`operations overlap at "${before}" and "${path}"`] : [];
  });
  return overlaps.length > 0
    ? { ok: false, issues: overlaps }
    : { ok: true, patch: { ...read.value, operations } };
}

/**
 * Whether a scenario's patch is an envelope, valid or not. Otherwise it is of the older kind, a
 * partial plan.
 */
export function isScenarioPatchEnvelope(input: unknown): boolean {
  if (!isPlainRecord(input)) return false;
  const has = (name: string) => Object.hasOwn(input, name);
  return has('kind') || (has('base') && has('operations') && (has('version') || has('actor')));
}

/** A value inside a JSON value, with the containers above it, from which its path is built. */
interface Place {
  readonly value: unknown;
  readonly name: string | null;
  readonly above: Place | null;
}

/**
 * Each issue contains its whole path, so many of them in a deeply nested value would fill the
 * memory.
 */
const MAX_REPORTED_ISSUES = 20;

function jsonValueIssues(root: unknown): PlanIssue[] {
  const issues: PlanIssue[] = [];
  const open: Place[] = [{ value: root, name: null, above: null }];
  while (issues.length < MAX_REPORTED_ISSUES) {
    const place = open.pop();
    if (place === undefined) break;
    const { value, name } = place;
    if (name !== null && dangerousKeys.has(name)) {
      issues.push({ path: pathTo(place), message: `reserved object key "${name}"` });
    }
    if (Array.isArray(value) || isPlainRecord(value)) {
      // Pushed in reverse, because the last one is checked first. So issues are listed in the order
      // of the document.
      for (const [member, inner] of Object.entries(value).reverse()) {
        open.push({ value: inner, name: member, above: place });
      }
    } else if (!isJsonScalar(value)) {
      issues.push({ path: pathTo(place), message: 'Invalid input' });
    }
  }
  return issues;
}

function pathTo(place: Place): string[] {
  const names: string[] = [];
  for (let at: Place | null = place; at !== null; at = at.above) {
    if (at.name !== null) names.push(at.name);
  }
  return names.reverse();
}
