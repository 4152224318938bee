/*
 * Turns a view, whose links name nodes by id and whose amounts are in plan dollars, into nodes and
 * links that a chart can draw. Links then refer to nodes by index, and amounts have passed through
 * the caller's adjuster for the given year before they are formatted. Colors follow a node's side,
 * but an unfunded node gets a hatched fill, which needs an SVG pattern with the exported id on the
 * same page.
 */
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { dataColor } from '../../../charts/chartStyle.ts';
import type { DollarAdjuster } from '../dollarAdjuster.ts';
import type {
  NodeSide,
  YearCashFlowLink,
  YearCashFlowNode,
  YearCashFlowView,
} from './yearCashFlowTypes.ts';

export interface FlowChartNode extends YearCashFlowNode {
  readonly name: string;
  readonly fill: string;
  readonly displayAmount: number;
  readonly amountLabel: string;
}

export interface FlowChartLink extends Pick<YearCashFlowLink, 'flag' | 'kind' | 'kindLabel'> {
  /** Index in `nodes`, like `target`. */
  readonly source: number;
  readonly target: number;
  readonly value: number;
  readonly displayAmount: number;
  readonly amountLabel: string;
  readonly name: string;
  readonly label: string;
}

export interface FlowChartData {
  readonly nodes: FlowChartNode[];
  readonly links: FlowChartLink[];
}

/** Converts a view for the chart. Links without an amount are left out. */
export function toChartData(
  { nodes, links }: YearCashFlowView,
  year: number,
  displayAmount: DollarAdjuster,
): FlowChartData {
  // These indexes hold for the returned nodes because the mapping below keeps each node in its
  // place. Filtering or sorting the nodes there would attach links to the wrong ones.
  const places = new Map(nodes.map(({ id }, place) => [id, place]));
  return {
    nodes: nodes.map((node) => ({
      ...node,
      name: node.label,
      fill: nodeFill(node),
      displayAmount: displayAmount(year, node.amountPlanDollars),
      amountLabel: nodeAmountLabel(node, year, displayAmount),
    })),
    links: links.flatMap(({ flag, kind, kindLabel, lineLabel, ...link }) => {
      const source = places.get(link.source);
      const target = places.get(link.target);
      const amount = displayAmount(year, link.amountPlanDollars);
      // Index 0 is a valid place, so the check is for undefined and not for a falsy value.
      // `!(amount > 0)` also drops NaN, which `amount <= 0` would let through.
      if (source === undefined || target === undefined || !(amount > 0)) return [];
      const amountLabel = fmtMoney(amount);
      return {
        source,
        target,
        value: amount,
        displayAmount: amount,
        amountLabel,
        name: `${kindLabel}: ${amountLabel}`,
        label: lineLabel,
        flag,
        kind,
        kindLabel,
      };
    }),
  };
}

function nodeAmountLabel(
  { amountPlanDollars, totalInPlanDollars = 0, totalOutPlanDollars = 0 }: YearCashFlowNode,
  year: number,
  displayAmount: DollarAdjuster,
): string {
  const money = (planDollars: number) => fmtMoney(displayAmount(year, planDollars));
  // Both directions are shown only if money passes through the node. With 5000 in and 0 out, or
  // with no totals given, the node's own amount is shown.
  return totalInPlanDollars > 0 && totalOutPlanDollars > 0
    ? `in ${money(totalInPlanDollars)} / out ${money(totalOutPlanDollars)}`
    : money(amountPlanDollars);
}

/**
 * The role counts as well as the flag, since an unfunded use can carry another flag, such as
 * 'unresolved'.
 */
export function isUnfundedNode({ flag, role }: YearCashFlowNode): boolean {
  return flag === 'unfunded' || role === 'unfundedOrigin' || role === 'unfundedUse';
}

export const UNFUNDED_COLOR = 'var(--warn)';

export const NODE_COLOR: Readonly<Record<NodeSide, string>> = {
  source: dataColor(1),
  hub: dataColor(3),
  fundedUse: dataColor(4),
  transfer: dataColor(6),
  unfundedOrigin: UNFUNDED_COLOR,
  unfundedUse: UNFUNDED_COLOR,
};

export const UNFUNDED_HATCH_ID = 'year-cash-flow-unfunded-hatch';

/**
 * The unfunded check comes first, so a node with the flag 'unfunded' is hatched whatever its side.
 */
function nodeFill(node: YearCashFlowNode): string {
  if (isUnfundedNode(node)) return `url(#${UNFUNDED_HATCH_ID})`;
  return NODE_COLOR[node.side];
}
