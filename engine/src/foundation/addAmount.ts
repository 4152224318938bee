/** Adds to a total that is kept under a key, from 0 on. */
export function addAmount<Key>(totals: Map<Key, number>, key: Key, amount: number): void {
  totals.set(key, (totals.get(key) ?? 0) + amount);
}
