/** Groups the indexes of `items` by key. The keys are in the order in which they first appear. */
export function indexesBy<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
): Map<string, number[]> {
  const indexes = new Map<string, number[]>();
  for (const [index, item] of items.entries()) {
    const key = keyOf(item);
    const known = indexes.get(key);
    if (known === undefined) indexes.set(key, [index]);
    else known.push(index);
  }
  return indexes;
}

/** Every row whose key another row carries too. */
export function repeatedRows(
  indexesByKey: ReadonlyMap<string, readonly number[]>,
): (readonly [key: string, index: number])[] {
  return [...indexesByKey].flatMap(([key, indexes]) =>
    indexes.length > 1 ? indexes.map((index) => [key, index] as const) : [],
  );
}

/** The indexes of the rows whose key an earlier row has. The first row of a key is not included. */
export function laterRepeats<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => readonly (string | number | null)[],
): ReadonlySet<number> {
  const keys = new Set<string>();
  const repeats = new Set<number>();
  for (const [index, item] of items.entries()) {
    const key = JSON.stringify(keyOf(item));
    if (keys.has(key)) repeats.add(index);
    keys.add(key);
  }
  return repeats;
}
