/*
 * Turns the cash flow statement of a year into two graphs of nodes and links. In the first, source
 * lines pay into a single household cash node, which pays the uses, and what could not be paid
 * hangs from a separate origin. In the second, transfers join endpoints directly, and an endpoint
 * met on several lines is gathered into one node. Links refer to nodes by id, so both ends must
 * use the same id. Both views end in sortView, which makes their order independent of the order of
 * the lines.
 */
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type {
  AnnualCashFlowStatement,
  CashFlowEndpoint,
  TransferLine,
  UseLine,
} from '#engine/projection/cashFlow/statement.ts';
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
import { transferLabel } from './yearCashFlowTable.ts';
import type { YearCashFlowLink, YearCashFlowNode, YearCashFlowView } from './yearCashFlowTypes.ts';

/**
 * These two ids share one space with the ids of the statement's lines, which serve as node ids
 * unchanged, so no line may be called by either name.
 */
export const HOUSEHOLD_CASH_NODE_ID = 'householdCash';
export const UNFUNDED_ORIGIN_NODE_ID = 'unfunded';

type NodeFacts = Omit<YearCashFlowNode, 'collapsed' | 'flag'> &
  Pick<Partial<YearCashFlowNode>, 'flag'>;

/**
 * An unresolved entity takes precedence over an unfunded role, since a node has room for one flag.
 * A flag given in the facts would replace the derived one, because the facts are spread after it;
 * collapsed comes last and cannot be overridden.
 */
function nodeOf(facts: NodeFacts): YearCashFlowNode {
  const isUnfunded = facts.role === 'unfundedUse' || facts.role === 'unfundedOrigin';
  const flag = facts.unresolved ? 'unresolved' : isUnfunded ? 'unfunded' : null;
  return { flag, ...facts, collapsed: false };
}

function linkOf(
  line: { readonly id: string; readonly kind: string },
  link: Omit<YearCashFlowLink, 'id' | 'underlyingLineIds' | 'kind'>,
): YearCashFlowLink {
  // The line id is part of the link id because several lines can join the same two nodes, as
  // repeated transfers between two accounts do.
  return {
    ...link,
    id: `${link.source}->${link.target}:${line.id}`,
    kind: line.kind,
    underlyingLineIds: [line.id],
  };
}

const HUB_FACTS = {
  view: 'cashFlow',
  personKey: 'household',
  personLabel: 'Household',
  underlyingLineIds: [],
  unresolved: false,
} as const;

/** Every source pays into household cash, which pays for everything that could be paid. */
export function buildCashFlowView(
  index: PlanIndex,
  statement: AnnualCashFlowStatement,
): YearCashFlowView {
  // The hub takes its amount from the reconciliation instead of adding up the links, and is
  // present even in a year without any lines.
  const nodes: YearCashFlowNode[] = [
    nodeOf({
      ...HUB_FACTS,
      id: HOUSEHOLD_CASH_NODE_ID,
      side: 'hub',
      role: 'householdCash',
      kind: 'householdCash',
      kindLabel: 'Household cash',
      label: 'Household cash',
      amountPlanDollars: statement.reconciliation.cash.sourceTotalPlanDollars,
    }),
  ];
  const links: YearCashFlowLink[] = [];
  addSources(index, statement, nodes, links);
  for (const line of statement.useLines) addUse(index, line, nodes, links);

  // The unfunded links made by addUse start at this node, so the total must be above zero whenever
  // a line has an unfunded part; otherwise those links would have no source.
  const unfunded = statement.reconciliation.uses.unfundedUsesPlanDollars;
  if (unfunded > 0) {
    nodes.push(
      nodeOf({
        ...HUB_FACTS,
        id: UNFUNDED_ORIGIN_NODE_ID,
        side: 'unfundedOrigin',
        role: 'unfundedOrigin',
        kind: 'unfunded',
        kindLabel: 'Unfunded',
        label: 'Unfunded',
        amountPlanDollars: unfunded,
      }),
    );
  }
  return sortView({ nodes, links });
}

function addSources(
  index: PlanIndex,
  { sourceLines }: AnnualCashFlowStatement,
  nodes: YearCashFlowNode[],
  links: YearCashFlowLink[],
): void {
  for (const line of sourceLines) {
    const { id, kind, role, amountPlanDollars, identities } = line;
    // These deposits get neither a node nor a link, so they do not appear as money coming into
    // household cash.
    if (role === 'postSolveDeposit') continue;
    const kindLabel = SOURCE_KIND_LABEL[kind];
    const resolved = resolveLineLabel(index, identities, kindLabel);
    const common = { view: 'cashFlow', kindLabel, amountPlanDollars } as const;
    nodes.push(
      nodeOf({
        ...common,
        ...entityFacts(resolved),
        id,
        side: 'source',
        role,
        kind,
        underlyingLineIds: [id],
      }),
    );
    // A source that paid nothing keeps its node but gets no link. Uses differ: addUse drops the
    // node too.
    if (amountPlanDollars <= 0) continue;
    links.push(
      linkOf(line, {
        ...common,
        source: id,
        target: HOUSEHOLD_CASH_NODE_ID,
        flag: null,
        lineLabel: resolved.label,
      }),
    );
  }
}

/**
 * Picks the fields by name, so that anything else the resolved entity carries does not end up in a
 * node.
 */
const entityFacts = ({ label, personKey, personLabel, unresolved }: ResolvedEntity) => ({
  label,
  personKey,
  personLabel,
  unresolved,
});

/** What was paid for in part stands on both sides. */
function addUse(
  index: PlanIndex,
  line: UseLine,
  nodes: YearCashFlowNode[],
  links: YearCashFlowLink[],
): void {
  const kindLabel = USE_KIND_LABEL[line.kind];
  const resolved = resolveLineLabel(index, line.identities, kindLabel);
  // A goal with 3,000 funded and 4,000 unfunded yields two nodes, one fed by household cash and
  // one by the unfunded origin. The prefix keeps their ids apart, while both still refer to the
  // same line.
  const sides = [
    {
      id: line.id,
      side: 'fundedUse',
      source: HOUSEHOLD_CASH_NODE_ID,
      amountPlanDollars: line.fundedPlanDollars,
      flag: null,
    },
    {
      id: `unfunded:${line.id}`,
      side: 'unfundedUse',
      source: UNFUNDED_ORIGIN_NODE_ID,
      amountPlanDollars: line.unfundedPlanDollars,
      flag: 'unfunded',
    },
  ] as const;
  for (const { id, side, source, amountPlanDollars, flag } of sides) {
    if (amountPlanDollars <= 0) continue;
    const common = { view: 'cashFlow', kindLabel, amountPlanDollars } as const;
    nodes.push(
      nodeOf({
        ...common,
        ...entityFacts(resolved),
        id,
        side,
        role: side,
        kind: line.kind,
        underlyingLineIds: [line.id],
      }),
    );
    links.push(linkOf(line, { ...common, source, target: id, flag, lineLabel: resolved.label }));
  }
}

/** What moved without passing through household cash, and what went into savings from there. */
export function buildTransfersView(
  index: PlanIndex,
  { transferLines }: AnnualCashFlowStatement,
): YearCashFlowView {
  // Keyed by node id, so that later lines add to an endpoint already seen.
  const nodes = new Map<string, YearCashFlowNode>();
  const links: YearCashFlowLink[] = [];
  for (const line of transferLines) {
    const { source, destination, debitPlanDollars, creditPlanDollars } = line;
    // Both ends are recorded before the check on the debit, so a line that debits nothing still
    // shows its endpoints and counts its credit. Debit and credit are passed separately because
    // they may differ. A later line may replace these nodes in the map, but the link needs just
    // their ids and whether they were resolved.
    const from = seeEndpoint(index, nodes, source, line, 0, debitPlanDollars);
    const to = seeEndpoint(index, nodes, destination, line, creditPlanDollars, 0);
    if (debitPlanDollars <= 0) continue;
    links.push(
      linkOf(line, {
        view: 'transfers',
        source: from.id,
        target: to.id,
        amountPlanDollars: debitPlanDollars,
        flag: from.unresolved || to.unresolved ? 'unresolved' : null,
        kindLabel: TRANSFER_KIND_LABEL[line.kind],
        lineLabel: transferLabel(index, line),
      }),
    );
  }
  return sortView({ nodes: [...nodes.values()], links });
}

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
  // Starts from the totals gathered so far, or from 0 at the first meeting.
  const totalIn = (known?.totalInPlanDollars ?? 0) + received;
  const totalOut = (known?.totalOutPlanDollars ?? 0) + paid;
  // The amount is the larger of the two totals, not their sum, since money passing through would
  // otherwise count twice: an endpoint that received 500 and paid 800 stands at 800. Once
  // unresolved on any line, it stays so, which is why that field is set again after the spread.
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
 * Sorts copies, so the arrays passed in keep their order.
 */
export function sortView({ nodes, links }: YearCashFlowView): YearCashFlowView {
  return { nodes: nodes.toSorted(compareNodes), links: links.toSorted(compareLinks) };
}

/**
 * A difference of 0 falls through to the next rule. The id decides last, so nodes of equal rank
 * still have a fixed order.
 */
function compareNodes(a: YearCashFlowNode, b: YearCashFlowNode): number {
  return (
    positionIn(SIDE_ORDER, a.side) - positionIn(SIDE_ORDER, b.side) ||
    placeOnSide(a) - placeOnSide(b) ||
    compareCodeUnits(a.id, b.id)
  );
}

function placeOnSide({ side, role, kind }: YearCashFlowNode): number {
  if (side === 'source') {
    // Packs role and kind into one number in which the role weighs more. With 10 kinds, the roles
    // start at 0, 11 and 22, so even a kind position of 10 in the first role stays below the
    // second.
    const ofRole = positionIn(SOURCE_ROLE_ORDER, role) * (SOURCE_KIND_ORDER.length + 1);
    return ofRole + positionIn(SOURCE_KIND_ORDER, kind);
  }
  // Both sides of the uses share one order, so an unfunded part follows the same sequence as the
  // funded ones. Hubs, origins and transfers are left to their ids.
  const isUse = side === 'fundedUse' || side === 'unfundedUse';
  return isUse ? positionIn(USE_KIND_ORDER, kind) : 0;
}

function compareLinks(a: YearCashFlowLink, b: YearCashFlowLink): number {
  return (
    compareCodeUnits(a.source, b.source) ||
    compareCodeUnits(a.target, b.target) ||
    compareCodeUnits(a.id, b.id)
  );
}
