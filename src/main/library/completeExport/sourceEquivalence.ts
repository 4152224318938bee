import { PLAN_BASELINE_PERSIST_KEYS } from '#archive-parser/records/baselineRules.ts';
import { HOUSEHOLD_MAP_ACTION_PERSIST_KEYS } from '#archive-parser/records/householdMapActionRules.ts';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';

/**
 * What makes two records of a store the same one. What an import fills in or makes anew has no part
 * in it, or a second restore would take each record for another.
 */
const SOURCE_VIEWS = {
  clients: ({ id, name, notes, tags, archived }) => ({
    id,
    name: typeof name === 'string' ? name.trim() : name,
    notes: typeof notes === 'string' ? notes : '',
    tags: Array.isArray(tags) ? tags.filter((tag) => typeof tag === 'string') : [],
    archived: archived === true,
  }),
  plans: only(['id', 'clientId', 'json']),
  'plan-history': only(['id', 'planId', 'json', 'savedAtIso']),
  'plan-baselines': only(PLAN_BASELINE_PERSIST_KEYS),
  'household-map-actions': only(HOUSEHOLD_MAP_ACTION_PERSIST_KEYS),
} satisfies Record<string, (record: JsonRecord) => JsonRecord>;

export type SourceStoreId = keyof typeof SOURCE_VIEWS;

/**
 * Tells a record that comes back from another one under its id. `leftOut` names members that this
 * very import makes anew.
 */
export function recordsAreSourceEquivalent(
  store: SourceStoreId,
  stored: unknown,
  incoming: unknown,
  leftOut: readonly string[] = [],
): boolean {
  const without = Object.fromEntries(leftOut.map((name) => [name, undefined]));
  const view = (record: unknown) =>
    canonicalJson(isPlainRecord(record) ? { ...SOURCE_VIEWS[store](record), ...without } : record);
  return view(stored) === view(incoming);
}

function only(names: readonly string[]) {
  return (record: JsonRecord): JsonRecord =>
    Object.fromEntries(names.map((name) => [name, record[name]]));
}
