import type { Account, Plan } from '#engine/model/plan.ts';
import { type EnteredBalanceSheet, enteredBalanceSheet } from './enteredTotals.ts';
import type { HouseholdMapEdge, HouseholdMapNode, NodeCompleteness } from './householdMapNode.ts';
import {
  ESTATE_DESTINATIONS,
  type EstateDestination,
  estateNodeId,
  type NodeIdClaim,
  nodeIdClaims,
} from './nodeIds.ts';
import type { ItemLink, PlanItem } from './planItem.ts';
import { planItems } from './planItems.ts';
import { UNSUPPORTED_RELATIONSHIPS } from './unsupportedRelationships.ts';

/**
 * The people, income, accounts, insurance, bond ladders and heirs of a plan, as nodes and the
 * connections between them.
 */
export interface HouseholdGraph {
  readonly nodes: readonly HouseholdMapNode[];
  readonly edges: readonly HouseholdMapEdge[];
  readonly totals: EnteredBalanceSheet;
  /** Each account of the plan with the node that shows it. */
  readonly accountNodes: readonly { readonly nodeId: string; readonly account: Account }[];
  readonly unsupported: typeof UNSUPPORTED_RELATIONSHIPS;
}

/** Also accepts incomplete plans: missing and contradictory facts are listed at their nodes. */
export function buildHouseholdGraph(plan: Plan): HouseholdGraph {
  const items = planItems(plan);
  const claim = nodeIdClaims(items.map(({ nodeId }) => nodeId));
  const claims = items.map((item) => ({ item, ...claim(item.nodeId) }));
  return {
    nodes: [...claims.map(nodeOf), ...estateNodes(items)],
    edges: claims.flatMap(({ item, id }) => item.links.map((link) => edgeOf(id, link))),
    totals: enteredBalanceSheet(plan.accounts),
    accountNodes: claims.flatMap(({ item: { account }, id }) =>
      account ? [{ nodeId: id, account }] : [],
    ),
    unsupported: UNSUPPORTED_RELATIONSHIPS,
  };
}

function nodeOf({ item, id, isShared }: NodeIdClaim & { readonly item: PlanItem }) {
  const missing = [
    ...item.missing,
    ...(isShared ? [`Duplicate ${item.entity} id "${item.idInPlan}": provenance ambiguous`] : []),
    ...(item.missingDestinations ?? []),
  ];
  return { id, ...item.node, completeness: { state: stateOf(item, missing), missing } };
}

function stateOf({ isUnknown }: PlanItem, missing: readonly string[]): NodeCompleteness['state'] {
  if (isUnknown) return 'unknown';
  return missing.length > 0 ? 'partial' : 'complete';
}

/** One node for each kind of heir that the plan names, with the first place that names it. */
function estateNodes(items: readonly PlanItem[]): readonly HouseholdMapNode[] {
  const references = items.flatMap(({ links, node: { editSurface } }) =>
    links.flatMap((link) => ('passesTo' in link ? [{ ...link, editSurface }] : [])),
  );
  return ESTATE_DESTINATIONS.flatMap((destination) => {
    const first = references.find(({ passesTo }) => passesTo === destination);
    return first ? [estateNode(destination, first)] : [];
  });
}

function estateNode(
  destination: EstateDestination,
  { source, editSurface }: Pick<HouseholdMapNode, 'source' | 'editSurface'>,
): HouseholdMapNode {
  return {
    id: estateNodeId(destination),
    kind: 'estate',
    subtype: destination,
    label: ESTATE_LABELS[destination],
    amount: null,
    amountKind: null,
    personIds: [],
    source,
    editSurface,
    completeness: { state: 'complete', missing: [] },
    notes: [],
  };
}

const ESTATE_LABELS: Readonly<Record<EstateDestination, string>> = {
  spouse: 'Surviving spouse',
  heir: 'Non-spouse heirs',
  charity: 'Charity',
  estate: 'Estate',
};

function edgeOf(itemId: string, link: ItemLink): HouseholdMapEdge {
  const { kind, label, isJoint } = link;
  const from = 'from' in link ? link.from : itemId;
  const to = 'to' in link ? link.to : 'passesTo' in link ? estateNodeId(link.passesTo) : itemId;
  return {
    id: `${kind}:${from}->${to}`,
    kind,
    from,
    to,
    ...(label !== undefined && { label }),
    ...(isJoint && { joint: true }),
  };
}

/** The totals of the given nodes, for a map that shows only a part of the household. */
export function enteredTotalsOfNodes(
  { accountNodes }: HouseholdGraph,
  nodeIds: ReadonlySet<string>,
): EnteredBalanceSheet {
  const shown = accountNodes.filter(({ nodeId }) => nodeIds.has(nodeId));
  return enteredBalanceSheet(shown.map(({ account }) => account));
}
