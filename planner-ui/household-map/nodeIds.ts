// The form of node ids must never change, because advisers' notes are stored under them.

export const personNodeId = (personId: string): string => `person:${encodeIdComponent(personId)}`;

export const accountNodeId = (accountId: string): string => `acct:${encodeIdComponent(accountId)}`;

export const incomeNodeId = (streamId: string): string => `inc:${encodeIdComponent(streamId)}`;

export const insuranceNodeId = (policyId: string): string => `ins:${encodeIdComponent(policyId)}`;

export const ladderNodeId = (ladderId: string): string => `ladder:${encodeIdComponent(ladderId)}`;

export const formerSpouseNodeId = (streamId: string, formerSpouseId: string): string =>
  `fs:${encodeIdComponent(streamId)}:${encodeIdComponent(formerSpouseId)}`;

export const estateNodeId = (destination: EstateDestination): string => `estate:${destination}`;

/** The kinds of heirs, in the order in which the map lists them. */
export const ESTATE_DESTINATIONS = ['spouse', 'heir', 'charity', 'estate'] as const;
export type EstateDestination = (typeof ESTATE_DESTINATIONS)[number];

/** Escapes the characters that separate the parts of node ids and edge ids. */
export function encodeIdComponent(id: string): string {
  return id.replace(/[\\:>]/g, '\\$&');
}

export interface NodeIdClaim {
  readonly id: string;
  /** Whether several items of the plan would have the same node id. */
  readonly isShared: boolean;
}

/**
 * Returns a function that makes ids unique. Of the items with the same id in `allIds`, the first
 * keeps it and later ones get a number.
 */
export function nodeIdClaims(allIds: readonly string[]): (id: string) => NodeIdClaim {
  const wanted = countById(allIds);
  const claimed = new Map<string, number>();
  return (id) => {
    const place = (claimed.get(id) ?? 0) + 1;
    claimed.set(id, place);
    return { id: place === 1 ? id : `${id}:${place}`, isShared: (wanted.get(id) ?? 0) > 1 };
  };
}

function countById(ids: readonly string[]): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  for (const id of ids) counts.set(id, (counts.get(id) ?? 0) + 1);
  return counts;
}
