import type { JsonRecord } from '#engine/foundation/jsonValues.ts';

/**
 * Returns those of the named members that have a value. In an archive, an absent member may also be
 * null.
 */
export function archivedMembers(record: JsonRecord, names: readonly string[]): JsonRecord {
  const members = names.map((name) => [name, record[name]] as const);
  return Object.fromEntries(members.filter(([, value]) => (value ?? null) !== null));
}
