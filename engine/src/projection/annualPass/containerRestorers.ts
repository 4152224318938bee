/**
 * Copies a map. Returns a function that restores it, as often as needed. The order of the keys is
 * restored too, because published results follow it.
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
