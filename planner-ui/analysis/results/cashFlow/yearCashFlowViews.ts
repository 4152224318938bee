/*
 * Builds the two graphs of a year: sources through household cash to uses, and transfers between
 * endpoints. In the first, nodes stand for single lines, and the links are derived from the nodes.
 * In the second, the links come from the lines, while an endpoint has one node that adds up its
 * lines. Unfunded amounts start from an origin of their own, so that household cash does not
 * appear to pay them. Both graphs go through `sortView` at the end.
 */
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type {
  CashFlowEndpoint,
  SourceLine,
  TransferLine,
  UseLine,
} from '#engine/projection/cashFlow/cashFlowLines.ts';
import type { AnnualCashFlowStatement } from '#engine/projection/cashFlow/statement.ts';
import {
  endpointNodeId,
  type PlanIndex,
  type ResolvedEntity,
  resolveEndpoint,
  resolveLineLabel,
} from './cashFlowLineLabels.ts';
import {
  positionIn,
  SOURCE_KIND_LABEL,
  SOURCE_KIND_ORDER,
  SOURCE_ROLE_ORDER,
  TRANSFER_KIND_LABEL,
  USE_KIND_LABEL,
  USE_KIND_ORDER,
} from './yearCashFlowKinds.ts';
import { resolveUseLabel, transferLabel } from './yearCashFlowTable.ts';
import type { YearCashFlowLink, YearCashFlowNode, YearCashFlowView } from './yearCashFlowTypes.ts';

const HOUSEHOLD_CASH_NODE_ID = 'householdCash';
const UNFUNDED_ORIGIN_NODE_ID = 'unfunded';

/**
 * Shows how sources pay into household cash, which pays for everything that could be paid. Leaves
 * out money that arrives only after the year's bills.
 */
export function buildCashFlowView(
  index: PlanIndex,
  { sourceLines, useLines, reconciliation }: AnnualCashFlowStatement,
): YearCashFlowView {
  // The totals of this node and of the unfunded origin come from the reconciliation and are not
  // added up from the lines here.
  const hub = nodeOf({
    ...HOUSEHOLD_FACTS,
    id: HOUSEHOLD_CASH_NODE_ID,
    side: 'hub',
    role: 'householdCash',
    kind: 'householdCash',
    kindLabel: 'Household cash',
    label: 'Household cash',
    amountPlanDollars: reconciliation.cash.sourceTotalPlanDollars,
  });
  const unfundedOrigin = nodeOf({
    ...HOUSEHOLD_FACTS,
    id: UNFUNDED_ORIGIN_NODE_ID,
    side: 'unfundedOrigin',
    role: 'unfundedOrigin',
    kind: 'unfunded',
    kindLabel: 'Unfunded',
    label: 'Unfunded',
    amountPlanDollars: reconciliation.uses.unfundedUsesPlanDollars,
  });
  // `sourceNode` returns null for a deposit after the solve, and the empty array makes `flatMap`
  // drop it.
  const sources = sourceLines.flatMap((line) => sourceNode(index, line) ?? []);
  // A use that was paid in part is both among the funded and the unfunded ones.
  const funded = useLines
    .filter((line) => line.fundedPlanDollars > 0)
    .map((line) => useNode(index, line, 'fundedUse'));
  const unfunded = useLines
    .filter((line) => line.unfundedPlanDollars > 0)
    .map((line) => useNode(index, line, 'unfundedUse'));
  // A source without a positive amount keeps its node but gets no link. The unfunded origin
  // appears only if its total is above zero.
  return sortView({
    nodes: [
      ...sources,
      hub,
      ...funded,
      ...(unfundedOrigin.amountPlanDollars > 0 ? [unfundedOrigin] : []),
      ...unfunded,
    ],
    links: [
      ...sources
        .filter((node) => node.amountPlanDollars > 0)
        .map((node) => lineLink(node, node.id, hub.id, null)),
      ...funded.map((node) => lineLink(node, hub.id, node.id, null)),
      ...unfunded.map((node) => lineLink(node, unfundedOrigin.id, node.id, 'unfunded')),
    ],
  });
}

const HOUSEHOLD_FACTS = {
  view: 'cashFlow',
  personKey: 'household',
  personLabel: 'Household',
  underlyingLineIds: [],
  unresolved: false,
} as const;

function nodeOf(facts: Omit<YearCashFlowNode, 'collapsed' | 'flag'>): YearCashFlowNode {
  const isUnfunded = facts.role === 'unfundedUse' || facts.role === 'unfundedOrigin';
  // Unresolved outranks unfunded. An unpaid use with an unresolved label therefore has a node
  // flagged `unresolved`, while its link still says `unfunded`.
  const flag = facts.unresolved ? 'unresolved' : isUnfunded ? 'unfunded' : null;
  return { ...facts, collapsed: false, flag };
}

function sourceNode(index: PlanIndex, line: SourceLine): YearCashFlowNode | null {
  const { id, kind, role, amountPlanDollars, identities } = line;
  if (role === 'postSolveDeposit') return null;
  const kindLabel = SOURCE_KIND_LABEL[kind];
  return nodeOf({
    ...entityFacts(resolveLineLabel(index, identities, kindLabel)),
    id,
    view: 'cashFlow',
    side: 'source',
    role,
    kind,
    kindLabel,
    amountPlanDollars,
    underlyingLineIds: [id],
  });
}

function useNode(
  index: PlanIndex,
  line: UseLine,
  side: 'fundedUse' | 'unfundedUse',
): YearCashFlowNode {
  const { id, kind, fundedPlanDollars, unfundedPlanDollars } = line;
  const isFunded = side === 'fundedUse';
  // A use of 100 with 70 paid gives two nodes: one of 70 under the line's own id, and one of 30
  // under that id with the prefix `unfunded:`. The prefix keeps the two apart, and
  // `underlyingLineIds` leads both back to the same line.
  return nodeOf({
    ...entityFacts(resolveUseLabel(index, line)),
    id: isFunded ? id : `unfunded:${id}`,
    view: 'cashFlow',
    side,
    role: side,
    kind,
    kindLabel: USE_KIND_LABEL[kind],
    amountPlanDollars: isFunded ? fundedPlanDollars : unfundedPlanDollars,
    underlyingLineIds: [id],
  });
}

const entityFacts = ({ label, personKey, personLabel, unresolved }: ResolvedEntity) => ({
  label,
  personKey,
  personLabel,
  unresolved,
});

/** Links the node of one line to household cash, or to the node from which unpaid uses start. */
function lineLink(
  { view, kind, kindLabel, label, amountPlanDollars, underlyingLineIds }: YearCashFlowNode,
  source: string,
  target: string,
  flag: YearCashFlowLink['flag'],
): YearCashFlowLink {
  // The id joins both ends and the lines behind the link. A funded use with the id `x` gets
  // `householdCash->x:x`.
  return {
    id: `${source}->${target}:${underlyingLineIds.join()}`,
    view,
    source,
    target,
    amountPlanDollars,
    underlyingLineIds,
    flag,
    kind,
    kindLabel,
    lineLabel: label,
  };
}

/** Shows money that did not pass through household cash, or went from there into savings. */
export function buildTransfersView(
  index: PlanIndex,
  { transferLines }: AnnualCashFlowStatement,
): YearCashFlowView {
  // Keyed by endpoint id, so that an endpoint of several transfers is one node with running
  // totals.
  const nodes = new Map<string, YearCashFlowNode>();
  const links: YearCashFlowLink[] = [];
  for (const line of transferLines) {
    const { source, destination, debitPlanDollars, creditPlanDollars } = line;
    const from = seeEndpoint(index, nodes, source, line, 0, debitPlanDollars);
    const to = seeEndpoint(index, nodes, destination, line, creditPlanDollars, 0);
    // Both ends are recorded before this check, so a line without a positive debit still adds its
    // nodes and its credit to the view, but no link.
    if (debitPlanDollars <= 0) continue;
    links.push({
      id: `${from.id}->${to.id}:${line.id}`,
      view: 'transfers',
      source: from.id,
      target: to.id,
      amountPlanDollars: debitPlanDollars,
      underlyingLineIds: [line.id],
      flag: from.unresolved || to.unresolved ? 'unresolved' : null,
      kind: line.kind,
      kindLabel: TRANSFER_KIND_LABEL[line.kind],
      lineLabel: transferLabel(index, line),
    });
  }
  return sortView({ nodes: [...nodes.values()], links });
}

/**
 * Adds one line to the node of an endpoint and returns the result. The earlier node is replaced,
 * not changed, so the returned one holds totals only up to this line. Its id is final, and once it
 * is unresolved it stays so.
 */
function seeEndpoint(
  index: PlanIndex,
  nodes: Map<string, YearCashFlowNode>,
  endpoint: CashFlowEndpoint,
  { id: lineId }: TransferLine,
  received: number,
  paid: number,
): YearCashFlowNode {
  const id = endpointNodeId(endpoint);
  const resolved = resolveEndpoint(index, endpoint);
  const known = nodes.get(id);
  const totalIn = (known?.totalInPlanDollars ?? 0) + received;
  const totalOut = (known?.totalOutPlanDollars ?? 0) + paid;
  // The amount is the larger of the two totals, not their sum, so money that passes through is not
  // counted twice. An endpoint that received 300 and paid 500 has the amount 500. `unresolved`
  // must come after the spread, which would otherwise reset it to this line's value.
  const node = nodeOf({
    ...entityFacts(resolved),
    id,
    view: 'transfers',
    side: 'transfer',
    role: 'transferEndpoint',
    kind: endpoint.entityKind,
    kindLabel: resolved.label,
    totalInPlanDollars: totalIn,
    totalOutPlanDollars: totalOut,
    amountPlanDollars: Math.max(totalIn, totalOut),
    underlyingLineIds: [...(known?.underlyingLineIds ?? []), lineId],
    unresolved: resolved.unresolved || (known?.unresolved ?? false),
  });
  nodes.set(id, node);
  return node;
}

const SIDE_ORDER: readonly string[] = [
  'source',
  'hub',
  'fundedUse',
  'unfundedOrigin',
  'unfundedUse',
  'transfer',
];

/**
 * Returns sorted copies and leaves the arrays it was given as they were.
 */
export function sortView({ nodes, links }: YearCashFlowView): YearCashFlowView {
  return { nodes: nodes.toSorted(compareNodes), links: links.toSorted(compareLinks) };
}

function compareNodes(a: YearCashFlowNode, b: YearCashFlowNode): number {
  return (
    positionIn(SIDE_ORDER, a.side) - positionIn(SIDE_ORDER, b.side) ||
    placeOnSide(a) - placeOnSide(b) ||
    compareCodeUnits(a.id, b.id)
  );
}

/**
 * Folds role and kind into one number, with the role deciding first. The step between roles is one
 * more than the number of kinds: with 10 kinds it is 11, so role 1 and kind 3 give 14, behind the
 * 0 to 9 of the kinds listed for role 0.
 */
function placeOnSide({ side, role, kind }: YearCashFlowNode): number {
  if (side === 'source') {
    const ofRole = positionIn(SOURCE_ROLE_ORDER, role) * (SOURCE_KIND_ORDER.length + 1);
    return ofRole + positionIn(SOURCE_KIND_ORDER, kind);
  }
  const isUse = side === 'fundedUse' || side === 'unfundedUse';
  return isUse ? positionIn(USE_KIND_ORDER, kind) : 0;
}

/**
 * Links are ordered by their ids alone, so their order does not follow that of the nodes.
 */
function compareLinks(a: YearCashFlowLink, b: YearCashFlowLink): number {
  return (
    compareCodeUnits(a.source, b.source) ||
    compareCodeUnits(a.target, b.target) ||
    compareCodeUnits(a.id, b.id)
  );
}
