/**
 * Copies a map, and answers with the way back, which can be gone again and again. The order of the keys
 * comes back too: what is published follows it.
 */
export function mapRestorer<Key, Value>(
  map: Map<Key, Value>,
  clone: (value: Value) => Value = (value) => value,
): () => void {
  if (map.size === 0) return () => map.clear();
  const captured = Array.from(map, ([key, value]) => [key, clone(value)] as const);
  return () => {
    map.clear();
    for (const [key, value] of captured) map.set(key, clone(value));
  };
}

export function setRestorer<Member>(set: Set<Member>): () => void {
  const captured = [...set];
  return () => {
    set.clear();
    for (const member of captured) set.add(member);
  };
}
