import { canonicalStoredJson } from '../foundation/canonicalJson.ts';
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';
import { readStored } from '../model/readStored.ts';
import { persistedRetirementActionRequestSchema } from '../model/retirementActions.ts';
import { mapUnlessSame } from './storedScenarios.ts';

/**
 * The ids for aggregate actions that were stored without one, by their `canonical` content: one for
 * the first occurrence in a schedule, one for the second and so on.
 */
export type LegacyActionIds = ReadonlyMap<string, readonly string[]>;

export interface LegacyActionCandidate {
  readonly canonical: string;
  readonly seed: string;
  readonly normalized: JsonRecord;
}

/**
 * Ids for aggregate actions that were stored without one. A scenario's copy of a plan's action gets
 * the same id as the original, and no id that a schedule already has is given again.
 */
export function createLegacyActionIdContext(schedules: readonly unknown[]): LegacyActionIds {
  const used = new Set<unknown>();
  const needed = new Map<string, { seed: string; count: number }>();
  for (const schedule of schedules) {
    if (!Array.isArray(schedule)) continue;
    const counts = new Map<string, number>();
    for (const action of schedule.filter(isPlainRecord)) {
      if (typeof action['actionId'] === 'string') used.add(action['actionId']);
      const candidate = legacyActionCandidate(action);
      if (candidate === null) continue;
      const { canonical, seed } = candidate;
      const count = (counts.get(canonical) ?? 0) + 1;
      counts.set(canonical, count);
      const known = needed.get(canonical) ?? { seed, count };
      needed.set(canonical, { seed: known.seed, count: Math.max(known.count, count) });
    }
  }
  const inOrder = [...needed].sort(
    ([canonicalA, a], [canonicalB, b]) =>
      compareCodeUnits(a.seed, b.seed) || compareCodeUnits(canonicalA, canonicalB),
  );
  const nextSuffixes = new Map<string, number>();
  const ids = new Map<string, string[]>();
  for (const [canonical, { seed, count }] of inOrder) {
    let suffix = nextSuffixes.get(seed) ?? 1;
    const idAt = (number: number) => (number === 1 ? seed : `${seed}-${number}`);
    const own = Array.from({ length: count }, () => {
      while (used.has(idAt(suffix))) suffix += 1;
      const id = idAt(suffix);
      used.add(id);
      suffix += 1;
      return id;
    });
    nextSuffixes.set(seed, suffix);
    ids.set(canonical, own);
  }
  return ids;
}

/**
 * Gives ids to the aggregate actions of one schedule that have none. Also deletes the members that
 * the schema does not know from all valid actions of the schedule.
 */
export function migrateLegacyActionSchedule(
  schedule: unknown,
  ids: LegacyActionIds = createLegacyActionIdContext([schedule]),
): unknown {
  if (!Array.isArray(schedule)) return schedule;
  const met = new Map<string, number>();
  return mapUnlessSame<unknown>(schedule, (action) => {
    const candidate = legacyActionCandidate(action);
    if (candidate !== null) {
      const { canonical, normalized } = candidate;
      const occurrence = met.get(canonical) ?? 0;
      met.set(canonical, occurrence + 1);
      const actionId = ids.get(canonical)?.[occurrence];
      return actionId === undefined ? action : { ...normalized, actionId };
    }
    const request = readStored(persistedRetirementActionRequestSchema, action);
    const isStored =
      !request.ok || canonicalStoredJson(request.value) === canonicalStoredJson(action);
    return isStored ? action : request.value;
  });
}

const LEGACY_AGGREGATE_KINDS: ReadonlySet<unknown> = new Set([
  'legacyAggregateWithdrawal',
  'legacyAggregateRothConversion',
  'legacyAggregateQcd',
]);

/**
 * An aggregate action that was stored without an id. Null for any other, and for an invalid one.
 */
export function legacyActionCandidate(action: unknown): LegacyActionCandidate | null {
  if (!isPlainRecord(action) || !LEGACY_AGGREGATE_KINDS.has(action['kind'])) return null;
  if (Object.hasOwn(action, 'actionId')) return null;
  const request = readStored(persistedRetirementActionRequestSchema, {
    ...action,
    actionId: 'none yet',
  });
  if (!request.ok) return null;
  const { actionId: _, ...normalized } = request.value;
  const canonical = canonicalStoredJson(normalized);
  const seed = `${normalized.kind}-${normalized.year}-${stableLegacyHash(canonical)}`;
  return { canonical, seed, normalized };
}

/**
 * A short hash that is the same in every process. It joins two hashes of 32 bits, so that different
 * texts rarely have the same.
 */
export function stableLegacyHash(text: string): string {
  let first = 0x811c9dc5;
  let second = 0x9e3779b9;
  for (let index = 0; index < text.length; index += 1) {
    const unit = text.charCodeAt(index);
    first = Math.imul(first ^ unit, 16_777_619);
    second = Math.imul(second ^ unit, 2_246_822_507);
  }
  return (first >>> 0).toString(36) + (second >>> 0).toString(36);
}
