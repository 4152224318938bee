import { cloneJson, isPlainRecord, type JsonRecord, ownMember } from '../foundation/jsonValues.ts';
import type { Plan } from '../model/planSchema.ts';
import type { ScenarioValueState } from './contract.ts';
import { decodeScenarioPointer, encodeScenarioPointer } from './pointer.ts';

/**
 * The value that a plan has at the path of a scenario's operation. Null if `decodeScenarioPointer`
 * refuses the path.
 */
export function readScenarioValueState(plan: Plan, path: string): ScenarioValueState | null {
  const segments = decodeScenarioPointer(path);
  return segments === null ? null : valueStateAt(plan, segments);
}

/** The value at a path. A list is one value: no path leads into it. */
export function valueStateAt(root: unknown, segments: readonly string[]): ScenarioValueState {
  let current = root;
  for (const segment of segments) {
    if (!isPlainRecord(current) || !Object.hasOwn(current, segment)) return { present: false };
    current = current[segment];
  }
  return { present: true, value: cloneJson(current) };
}

/** Returns an error message if the path leads into a list, else null. */
export function assertNoArrayTraversal(root: unknown, segments: readonly string[]): string | null {
  return Array.isArray(holderOf(root, segments)) ? refusal(segments, 'an array') : null;
}

/**
 * Changes `root`: writes a copy of the value at a path. Returns an error message if that is
 * impossible, else null.
 */
export function setAt(
  root: JsonRecord,
  segments: readonly string[],
  value: unknown,
): string | null {
  const holder = holderOf(root, segments);
  if (Array.isArray(holder)) return refusal(segments, 'an array');
  if (holder === undefined) return refusal(segments, 'an absent object');
  if (!isPlainRecord(holder)) return refusal(segments, 'a non-object');
  holder[segments.at(-1) ?? ''] = cloneJson(value);
  return null;
}

/**
 * Changes `root`: deletes the value at a path. Returns an error message if the path leads into a
 * list. A missing value is no error.
 */
export function removeAt(root: JsonRecord, segments: readonly string[]): string | null {
  const holder = holderOf(root, segments);
  if (Array.isArray(holder)) return refusal(segments, 'an array');
  if (isPlainRecord(holder)) delete holder[segments.at(-1) ?? ''];
  return null;
}

/**
 * The value that should contain a path's last segment. If the path meets a list or a scalar before
 * that, returns this list or scalar. Undefined if a member is missing.
 */
function holderOf(root: unknown, segments: readonly string[]): unknown {
  let holder = root;
  for (const segment of segments.slice(0, -1)) {
    if (isPlainRecord(holder)) holder = ownMember(holder, segment);
  }
  return holder;
}

function refusal(segments: readonly string[], obstacle: string): string {
  return `path "${encodeScenarioPointer(segments)}" traverses ${obstacle}`;
}
