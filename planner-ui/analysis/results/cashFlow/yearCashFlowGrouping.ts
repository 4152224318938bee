/*
 * Replaces small nodes that belong together with one node that carries their sum, and redirects
 * their links to it. One map from old id to new node drives both steps, so nodes and links agree
 * on the ids. The result is sorted again, because a new node has another id and amount than its
 * members. If there is nothing to gather, the view is returned as it came, with its link ids
 * unchanged.
 */
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type { YearCashFlowLink, YearCashFlowNode, YearCashFlowView } from './yearCashFlowTypes.ts';
import { sortView } from './yearCashFlowViews.ts';

const YEAR_CASH_FLOW_COLLAPSE_THRESHOLD_SHARE = 0.01;

const COLLAPSIBLE_SIDES: readonly string[] = ['source', 'fundedUse', 'unfundedUse'];

export interface GroupingOptions {
  readonly showAll?: boolean;
  /** A line counts as small if it is less than this share of its side's total, from 0 to 1. */
  readonly collapseThresholdShare?: number;
}

/** Gathers small lines, by kind and person, so that a chart of the view stays readable. */
export function applyYearCashFlowGrouping(
  view: YearCashFlowView,
  {
    showAll = false,
    collapseThresholdShare = YEAR_CASH_FLOW_COLLAPSE_THRESHOLD_SHARE,
  }: GroupingOptions = {},
): YearCashFlowView {
  if (showAll) return view;
  const others = new Map<string, YearCashFlowNode>();
  for (const members of smallLines(view.nodes, collapseThresholdShare)) {
    const other = otherNode(members);
    // All members share one object, which lets the Set below keep it just once.
    for (const { id } of members) others.set(id, other);
  }
  if (others.size === 0) return view;
  return sortView({
    nodes: [...new Set(view.nodes.map((node) => others.get(node.id) ?? node))],
    links: mergedLinks(view.links, others),
  });
}

/** Groups the small lines by side, kind and person. One that is alone in its group stays. */
function smallLines(
  nodes: readonly YearCashFlowNode[],
  share: number,
): readonly (readonly YearCashFlowNode[])[] {
  // Unresolved and collapsed nodes count towards the total of their side, though they are never
  // gathered themselves.
  const collapsible = nodes.filter(({ side }) => COLLAPSIBLE_SIDES.includes(side));
  const totals = new Map<string, number>();
  for (const { side, amountPlanDollars } of collapsible) {
    totals.set(side, (totals.get(side) ?? 0) + amountPlanDollars);
  }
  // With a side total of 100,000 and a share of 0.01, 999 is small and 1000 is not.
  const isSmall = ({ side, amountPlanDollars }: YearCashFlowNode) =>
    amountPlanDollars < share * (totals.get(side) ?? 0);
  const groups = Map.groupBy(
    collapsible.filter((node) => !node.unresolved && !node.collapsed && isSmall(node)),
    otherNodeId,
  );
  return [...groups.values()].filter(({ length }) => length > 1);
}

function otherNodeId({ side, kind, personKey }: YearCashFlowNode): string {
  return `other:${side}:${kind}:${personKey}`;
}

function otherNode(members: readonly YearCashFlowNode[]): YearCashFlowNode {
  // The member with the lowest id supplies the remaining fields, so the order of members does not
  // matter. There must be at least one, since reduce without a start value throws on an empty
  // array.
  const first = members.reduce((least, node) =>
    compareCodeUnits(node.id, least.id) < 0 ? node : least,
  );
  const label = `Other (${members.length}) · ${first.kindLabel}`;
  return {
    ...first,
    id: otherNodeId(first),
    label: first.personKey === 'household' ? label : `${first.personLabel} · ${label}`,
    amountPlanDollars: members.reduce((sum, node) => sum + node.amountPlanDollars, 0),
    underlyingLineIds: distinctLines(members),
    unresolved: false,
    collapsed: true,
  };
}

function distinctLines(
  parts: readonly { readonly underlyingLineIds: readonly string[] }[],
): readonly string[] {
  return [...new Set(parts.flatMap((part) => part.underlyingLineIds))].sort(compareCodeUnits);
}

/**
 * Rebuilds the ids of all links, also of those whose ends stay, and adds up links that now have
 * the same id. Two links of 400 and 900 into one gathered node become a single link of 1300.
 */
function mergedLinks(
  links: readonly YearCashFlowLink[],
  others: ReadonlyMap<string, YearCashFlowNode>,
): readonly YearCashFlowLink[] {
  const merged = new Map<string, YearCashFlowLink>();
  for (const link of links) {
    const from = others.get(link.source);
    const to = others.get(link.target);
    const source = from?.id ?? link.source;
    const target = to?.id ?? link.target;
    // The flag is part of the id, so links with different flags stay apart even between the same
    // two nodes.
    const id = `${source}->${target}${link.flag ? `:${link.flag}` : ''}`;
    const known = merged.get(id);
    const other = from ?? to;
    merged.set(id, {
      ...(known ?? link),
      id,
      source,
      target,
      amountPlanDollars: (known?.amountPlanDollars ?? 0) + link.amountPlanDollars,
      underlyingLineIds: distinctLines(known ? [known, link] : [link]),
      ...(other && { kindLabel: other.kindLabel, lineLabel: other.label }),
    });
  }
  return [...merged.values()];
}
