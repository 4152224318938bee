/** Adds to the total under a key. A missing total counts as 0. */
export function addAmount<Key>(totals: Map<Key, number>, key: Key, amount: number): void {
  totals.set(key, (totals.get(key) ?? 0) + amount);
}
