import type { JsonRecord } from '#engine/foundation/jsonValues.ts';

/** What an archive has of these members: one that is absent may be null there. */
export function archivedMembers(record: JsonRecord, names: readonly string[]): JsonRecord {
  const members = names.map((name) => [name, record[name]] as const);
  return Object.fromEntries(members.filter(([, value]) => (value ?? null) !== null));
}
