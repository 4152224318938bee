import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';

/** The name itself if it is free, otherwise "Name (2)", "Name (3)" and so on. */
export function uniqueScenarioName(base: string, taken: readonly string[]): string {
  let name = base;
  for (let n = 2; taken.includes(name); n += 1) name = `${base} (${n})`;
  return name;
}

/** Adds a number to the name of a row if an earlier row already has that name. */
export function withDistinctNames<Row extends { readonly name: string }>(
  rows: readonly Row[],
): Row[] {
  const given: string[] = [];
  return rows.map((row) => {
    const name = uniqueScenarioName(row.name, given);
    given.push(name);
    return name === row.name ? row : { ...row, name };
  });
}

/**
 * Equal for two patches with the same operations, whatever the values were before. The ids of
 * records do not count, because each new record gets another one.
 */
export function scenarioPatchSignature(patch: JsonRecord): string {
  return JSON.stringify(patch['operations'] ?? patch, (_name, value: unknown) => canonical(value));
}

const VOLATILE_KEYS: ReadonlySet<string> = new Set(['id', 'createdAtIso', 'before']);

function canonical(value: unknown): unknown {
  if (!isPlainRecord(value)) return value;
  const names = Object.keys(value).filter((name) => !VOLATILE_KEYS.has(name));
  return Object.fromEntries(names.sort().map((name) => [name, value[name]]));
}
