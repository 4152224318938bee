/*
 * Flattens the missing facts of all given nodes into one list in node order, each with its node's
 * id and label. Complete nodes without such facts add nothing.
 */
import type { HouseholdMapNode } from './householdMapNode.ts';

export interface MissingFact {
  /**
   * Ends in the fact's position within its node, so the second fact of `acct:home` is
   * `acct:home:1`. It shifts when an earlier fact goes away.
   */
  readonly id: string;
  readonly nodeId: string;
  readonly nodeLabel: string;
  readonly fact: string;
}

/** The missing and contradictory facts of the given nodes. */
export function missingFactsOf(nodes: readonly HouseholdMapNode[]): readonly MissingFact[] {
  return nodes.flatMap(({ id: nodeId, label: nodeLabel, completeness }) =>
    completeness.missing.map((fact, index) => ({
      id: `${nodeId}:${index}`,
      nodeId,
      nodeLabel,
      fact,
    })),
  );
}
