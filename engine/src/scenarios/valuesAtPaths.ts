import { cloneJson, isPlainRecord, type JsonRecord, ownMember } from '../foundation/jsonValues.ts';
import type { Plan } from '../model/planSchema.ts';
import type { ScenarioValueState } from './contract.ts';
import { decodeScenarioPointer, encodeScenarioPointer } from './pointer.ts';

/** What a plan holds where a scenario's operation points; null for a pointer that none may use. */
export function readScenarioValueState(plan: Plan, path: string): ScenarioValueState | null {
  const segments = decodeScenarioPointer(path);
  return segments === null ? null : valueStateAt(plan, segments);
}

/** What stands at a path. A list is a value; nothing stands inside it. */
export function valueStateAt(root: unknown, segments: readonly string[]): ScenarioValueState {
  let current = root;
  for (const segment of segments) {
    if (!isPlainRecord(current) || !Object.hasOwn(current, segment)) return { present: false };
    current = current[segment];
  }
  return { present: true, value: cloneJson(current) };
}

/** A refusal where a path enters a list, else null. */
export function assertNoArrayTraversal(root: unknown, segments: readonly string[]): string | null {
  return Array.isArray(holderOf(root, segments)) ? refusal(segments, 'an array') : null;
}

/** Puts a copy of the value at a path of the root itself, or says why it cannot. */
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

/** Takes away what stands at a path of the root itself. Nothing there is no refusal. */
export function removeAt(root: JsonRecord, segments: readonly string[]): string | null {
  const holder = holderOf(root, segments);
  if (Array.isArray(holder)) return refusal(segments, 'an array');
  if (isPlainRecord(holder)) delete holder[segments.at(-1) ?? ''];
  return null;
}

/** What the last segment is a member of; where the path ends before, what it ends at. */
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
