import { cloneJson, isPlainRecord, type JsonRecord } from '../model/jsonValues.ts';
import type { ScenarioValueState } from './contract.ts';
import { encodeScenarioPointer } from './pointer.ts';

/** What stands at a path. A list is a value; nothing stands inside it. */
export function valueStateAt(root: unknown, segments: readonly string[]): ScenarioValueState {
  let current = root;
  for (const segment of segments) {
    if (!hasMember(current, segment)) return { present: false };
    current = current[segment];
  }
  return { present: true, value: cloneJson(current) };
}

/** A refusal where a path enters a list, else null. */
export function assertNoArrayTraversal(root: unknown, segments: readonly string[]): string | null {
  let current = root;
  for (const segment of segments) {
    if (Array.isArray(current)) return refusal(segments, 'traverses an array');
    if (!hasMember(current, segment)) return null;
    current = current[segment];
  }
  return null;
}

/** Puts a copy of the value at a path of the root itself, or says why it cannot. */
export function setAt(
  root: JsonRecord,
  segments: readonly string[],
  value: unknown,
): string | null {
  let current = root;
  for (const segment of segments.slice(0, -1)) {
    const next = Object.hasOwn(current, segment) ? current[segment] : undefined;
    if (Array.isArray(next)) return refusal(segments, 'traverses an array');
    if (next === undefined) return refusal(segments, 'traverses an absent object');
    if (!isPlainRecord(next)) return refusal(segments, 'traverses a non-object');
    current = next;
  }
  current[segments.at(-1) ?? ''] = cloneJson(value);
  return null;
}

/** Takes away what stands at a path of the root itself. Nothing there is no refusal. */
export function removeAt(root: JsonRecord, segments: readonly string[]): string | null {
  const refused = assertNoArrayTraversal(root, segments);
  if (refused !== null) return refused;
  let current: unknown = root;
  for (const segment of segments.slice(0, -1)) {
    if (!hasMember(current, segment)) return null;
    current = current[segment];
  }
  if (isPlainRecord(current)) delete current[segments.at(-1) ?? ''];
  return null;
}

function hasMember(value: unknown, name: string): value is JsonRecord {
  return isPlainRecord(value) && Object.hasOwn(value, name);
}

function refusal(segments: readonly string[], reason: string): string {
  return `path "${encodeScenarioPointer(segments)}" ${reason}`;
}
