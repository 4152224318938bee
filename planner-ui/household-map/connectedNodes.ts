import type { HouseholdGraph } from './householdGraph.ts';
import type { HouseholdMapEdgeKind } from './householdMapNode.ts';

/**
 * The ids of one person's part of the household: what they own or receive, their former spouses,
 * and the policies that cover or favor them. Also whatever these pass to, pay for or are paid
 * from.
 */
export function connectedNodeIds(
  { edges }: Pick<HouseholdGraph, 'edges'>,
  personNodeId: string,
): ReadonlySet<string> {
  const connected = new Set([personNodeId]);
  for (const { kind, from, to } of edges) {
    if (from === personNodeId && OF_A_PERSON.has(kind)) connected.add(to);
    if (to === personNodeId && ABOUT_A_PERSON.has(kind)) connected.add(from);
  }
  let size: number;
  do {
    size = connected.size;
    for (const { kind, from, to } of edges) {
      if (PASSES_ON.has(kind) && connected.has(from)) connected.add(to);
      if (kind === 'funds' && connected.has(to)) connected.add(from);
    }
  } while (connected.size > size);
  return connected;
}

type Kinds = ReadonlySet<HouseholdMapEdgeKind>;
const OF_A_PERSON: Kinds = new Set(['owns', 'receives']);
const ABOUT_A_PERSON: Kinds = new Set(['covers', 'formerSpouseOf', 'beneficiary']);
const PASSES_ON: Kinds = new Set(['beneficiary', 'survivor', 'funds']);
