import type {
  PresentationMapEdge,
  PresentationMapNode,
} from '#window-bridge/presentationPayload.ts';

/**
 * Makes a React key for each item from its content, because the items have no ids. Items with the
 * same content are numbered.
 */
export function identityKeys<Item>(
  items: readonly Item[],
  identityOf: (item: Item) => string,
): readonly string[] {
  const counts = new Map<string, number>();
  return items.map((item) => {
    const identity = identityOf(item);
    const count = counts.get(identity) ?? 0;
    counts.set(identity, count + 1);
    return `${identity}#${count}`;
  });
}

export function nodeIdentity({ kind, label, x, y }: PresentationMapNode): string {
  return [kind, label, x, y].join('|');
}

export function edgeIdentity({ path, label = '' }: PresentationMapEdge): string {
  return [path, label].join('|');
}

/** The middle between the two ends of a path. Null if the path has fewer than two points. */
export function edgeLabelPoint(path: string): { readonly x: number; readonly y: number } | null {
  const numbers = (path.match(/-?\d+(?:\.\d+)?/g) ?? []).map(Number);
  if (numbers.length < 4) return null;
  const [x1 = 0, y1 = 0] = numbers;
  const [x2 = 0, y2 = 0] = numbers.slice(-2);
  return { x: (x1 + x2) / 2, y: (y1 + y2) / 2 };
}
