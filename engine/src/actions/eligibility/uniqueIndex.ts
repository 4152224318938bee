/** Indexes values by key. A key that is used more than once is left out. */
export function uniqueIndex<Value>(
  values: readonly Value[],
  keyOf: (value: Value) => string,
): ReadonlyMap<string, Value> {
  const index = new Map<string, Value>();
  const seen = new Set<string>();
  for (const value of values) {
    const key = keyOf(value);
    if (seen.has(key)) index.delete(key);
    else index.set(key, value);
    seen.add(key);
  }
  return index;
}
