/*
 * Draws one view of a year's money flows as a Sankey chart, with its legend and tooltip. The view
 * is turned into chart data in displayed dollars, sources of $0 get an extra link that keeps them
 * in place, and the result goes to recharts at the measured width of the container. Separate node
 * and link components draw the shapes, and the tooltip reads its texts from the same records.
 * Beside the drawing, an accessible label sums up the year and a hidden list repeats each node's
 * full name.
 */
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { Sankey, type SankeyData, Tooltip } from 'recharts';
import type { CashFlowReconciliation } from '#engine/projection/cashFlow/reconcile.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { ChartLegend } from '../../../charts/ChartFrame.tsx';
import { chartTooltipStyle } from '../../../charts/chartStyle.ts';
import { ScrollRegion } from '../../../kit/ScrollRegion.tsx';
import type { DollarAdjuster } from '../dollarAdjuster.ts';
import {
  type FlowChartData,
  type FlowChartLink,
  type FlowChartNode,
  isUnfundedNode,
  NODE_COLOR,
  toChartData,
  UNFUNDED_COLOR,
} from './flowChartData.ts';
import styles from './YearCashFlowSankey.module.css';
import { YearCashFlowSankeyLink } from './YearCashFlowSankeyLink.tsx';
import { YearCashFlowSankeyNode } from './YearCashFlowSankeyNode.tsx';
import type { ViewName, YearCashFlowView } from './yearCashFlowTypes.ts';

interface YearCashFlowSankeyProps {
  readonly view: YearCashFlowView;
  readonly viewId: ViewName;
  readonly year: number;
  readonly displayAmount: DollarAdjuster;
  readonly reconciliation: CashFlowReconciliation;
}

const LEAST_HEIGHT = 280;
/**
 * Five nodes would need 250 and get the least height of 280; six get 300.
 */
const HEIGHT_PER_NODE = 50;
/** Leaves room for the two lines of a label, which can be taller than its box. */
const NODE_PADDING = 36;
/** Room for the labels of the outermost nodes. */
const MARGIN = { top: 12, right: 140, bottom: 12, left: 140 };

/** Draws a view of a year's cash flow, which `CashFlowLinesTable` lists as text. */
export function YearCashFlowSankey({
  view,
  viewId,
  year,
  displayAmount,
  reconciliation,
}: YearCashFlowSankeyProps) {
  const [container, width] = useMeasuredChartWidth();
  const data = useMemo(() => toChartData(view, year, displayAmount), [view, year, displayAmount]);
  // Only the chart gets the added links. The test for an empty view and the height use data, so a
  // link of value 0 does not count as a line to graph.
  const drawn = useMemo(() => keepingSourcesLeft(data), [data]);
  // Takes amounts in the plan's dollars, as the reconciliation holds them, and shows them in those
  // of the page.
  const money = (planDollars: number) => fmtMoney(displayAmount(year, planDollars));
  return (
    <ScrollRegion grow label={chartAriaLabel(viewId, year, reconciliation, money)}>
      <div
        ref={container}
        className={styles['chart']}
        // Describes the drawing, for tools that inspect the page.
        data-animated={false}
        data-view={viewId}
        data-width={width}
        data-nodes={view.nodes.map(({ id }) => id).join(' ')}
        data-links={view.links.map(({ id }) => id).join(' ')}
      >
        {data.nodes.length === 0 || data.links.length === 0 ? (
          <p>No lines to graph in this view.</p>
        ) : (
          <Sankey
            width={width}
            height={Math.max(LEAST_HEIGHT, HEIGHT_PER_NODE * data.nodes.length)}
            data={drawn}
            nodeWidth={12}
            nodePadding={NODE_PADDING}
            iterations={32}
            margin={MARGIN}
            // Otherwise the chart could change the order of the nodes.
            sort={false}
            node={YearCashFlowSankeyNode}
            link={YearCashFlowSankeyLink}
            // The accessibility layer would add a tab stop at which no key does anything.
            accessibilityLayer={false}
          >
            <Tooltip isAnimationActive={false} content={<YearCashFlowSankeyTooltip />} />
          </Sankey>
        )}
        <YearCashFlowSankeyNodeMap nodes={data.nodes} />
      </div>
    </ScrollRegion>
  );
}

/**
 * Adds a link without width to each source of $0. Without any link, the chart would draw such a
 * source among the uses.
 */
function keepingSourcesLeft({ nodes, links }: FlowChartData): SankeyData {
  // Links name their ends by position in nodes, so the hub's index is needed and the order of
  // nodes must stay as it is. A source of $0 at place 0, with the hub at place 2, gets a link from
  // 0 to 2 with the value 0.
  const hub = nodes.findIndex(({ side }) => side === 'hub');
  const holds = nodes.flatMap(({ side, displayAmount }, place) =>
    side === 'source' && displayAmount <= 0 ? [{ source: place, target: hub, value: 0 }] : [],
  );
  // Makes a new list, because the memoized data is also used without the added links.
  return { nodes, links: [...links, ...holds] };
}

/**
 * Gives the scroll region a name that carries the totals, for people who cannot see the chart. The
 * totals come from the reconciliation and not from the drawn links.
 */
function chartAriaLabel(
  viewId: ViewName,
  year: number,
  { cash, uses, transfers }: CashFlowReconciliation,
  money: (planDollars: number) => string,
): string {
  if (viewId === 'transfers') {
    return `Transfers for ${year}. Debits ${money(transfers.debitsPlanDollars)}. Credits ${money(transfers.creditsPlanDollars)}.`;
  }
  return `Cash flow for ${year}. Source total ${money(cash.sourceTotalPlanDollars)}. Funded uses ${money(uses.fundedUsesPlanDollars)}. Shortfall ${money(uses.unfundedUsesPlanDollars)}.`;
}

/**
 * Used until the first measurement, and whenever the container measures less than one pixel.
 */
const FALLBACK_CHART_WIDTH = 720;

/** Measures how wide the chart can be. */
function useMeasuredChartWidth(): readonly [RefObject<HTMLDivElement | null>, number] {
  const container = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(FALLBACK_CHART_WIDTH);
  useEffect(() => {
    if (container.current === null) return;
    const sizes = new ResizeObserver(([place]) => {
      // Rounds down so as not to exceed the container: 1000.7 becomes 1000. A result of 0, or no
      // entry at all, falls through to 720.
      setWidth(Math.floor(place?.contentRect.width ?? 0) || FALLBACK_CHART_WIDTH);
    });
    sizes.observe(container.current);
    return () => sizes.disconnect();
  }, []);
  return [container, width];
}

/**
 * Keeps each node's whole name and amount in the page for tools that inspect it, even if no chart
 * is drawn.
 */
function YearCashFlowSankeyNodeMap({ nodes }: { readonly nodes: readonly FlowChartNode[] }) {
  if (nodes.length === 0) return null;
  // React would write false out as text in a data attribute, so data-unresolved is undefined, and
  // thus absent, for resolved nodes.
  return (
    <svg className={styles['nodeMap']} width={0} height={0} aria-hidden="true">
      {nodes.map(({ id, flag, unresolved, fill, label, amountLabel }) => (
        <g key={id} data-node={id} data-flag={flag} data-unresolved={unresolved || undefined}>
          <rect width={12} height={12} fill={fill} />
          <text>
            {label}
            {unresolved && ' Unresolved'} {amountLabel}
          </text>
        </g>
      ))}
    </svg>
  );
}

interface LegendProps {
  readonly view: YearCashFlowView;
  readonly viewId: ViewName;
}

export function YearCashFlowSankeyLegend({ view, viewId }: LegendProps) {
  // Looks at nodes and links, since either can carry the mark. The legend entry appears only in
  // views with something unpaid.
  const hasUnfunded =
    view.nodes.some(isUnfundedNode) || view.links.some(({ flag }) => flag === 'unfunded');
  // Apart from the unfunded entry, the series do not depend on the lines, so an empty view still
  // has its legend.
  const series =
    viewId === 'transfers'
      ? [{ key: 'transfer', label: 'Transfer', color: NODE_COLOR.transfer }]
      : [
          { key: 'source', label: 'Sources', color: NODE_COLOR.source },
          { key: 'hub', label: 'Household cash', color: NODE_COLOR.hub },
          { key: 'fundedUse', label: 'Funded uses', color: NODE_COLOR.fundedUse },
          ...(hasUnfunded
            ? [{ key: 'unfunded', label: 'Unfunded', color: UNFUNDED_COLOR, hatched: true }]
            : []),
        ];
  return <ChartLegend series={series} />;
}

interface TooltipProps {
  readonly active?: boolean;
  readonly payload?: readonly { readonly payload?: { readonly payload?: unknown } }[];
}

function YearCashFlowSankeyTooltip({ active = false, payload = [] }: TooltipProps) {
  // The record made for the chart lies two levels down in what recharts passes. It is missing
  // while nothing is hovered.
  const record = payload[0]?.payload?.payload as FlowChartNode | FlowChartLink | undefined;
  if (!active || !record) return null;
  const { label, kindLabel, amountLabel } = record;
  // Only links have a target. A link leads with its kind and amount and puts its label below; a
  // node leads with its label, followed by the amount and the kind.
  const isLink = 'target' in record;
  const title = isLink ? `${kindLabel}: ${amountLabel}` : label;
  const detail = isLink ? label : kindLabel;
  // The small line is left out when label and kind read the same, since it would say nothing new.
  return (
    <div style={chartTooltipStyle}>
      <div>{title}</div>
      {!isLink && <div>{amountLabel}</div>}
      {label !== kindLabel && <small>{detail}</small>}
    </div>
  );
}
