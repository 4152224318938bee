/*
 * Draws one view of a year's money flows as a Sankey chart, with a legend, a tooltip and a text
 * list of the nodes. The view is first turned into chart data; the chart, its height and the text
 * list read that data, while the legend looks at the view itself. The width is measured from the
 * figure after mounting, so the first render works with a fallback.
 */
import { type CSSProperties, type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { Sankey, Tooltip } from 'recharts';
import type { CashFlowReconciliation } from '#engine/projection/cashFlow/reconcile.ts';
import { fmtMoney } from '../explain/moneyFormats.ts';
import { chartTooltipStyle } from '../kit/chartStyle.ts';
import hidden from '../kit/hidden.module.css';
import {
  type DollarAdjuster,
  type FlowChartData,
  isUnfundedNode,
  NODE_COLOR,
  toChartData,
  UNFUNDED_COLOR,
} from './flowChartData.ts';
import styles from './YearCashFlowSankey.module.css';
import { YearCashFlowSankeyNode } from './YearCashFlowSankeyNode.tsx';
import type { ViewName, YearCashFlowView } from './yearCashFlowTypes.ts';

interface YearCashFlowSankeyProps {
  readonly view: YearCashFlowView;
  readonly viewId: ViewName;
  readonly year: number;
  readonly displayAmount: DollarAdjuster;
  readonly reconciliation: CashFlowReconciliation;
}

/**
 * The height grows with the number of nodes but not below this: 4 nodes would ask for 4 × 50 = 200
 * and get 280, while 8 nodes get 400.
 */
const LEAST_HEIGHT = 280;
const HEIGHT_PER_NODE = 50;
const NODE_PADDING = 26;
/** Room for the labels of the outermost nodes. */
const MARGIN = { top: 12, right: 140, bottom: 12, left: 140 };

/** Draws a view of a year's cash flow. The table under it tells the same. */
export function YearCashFlowSankey({
  view,
  viewId,
  year,
  displayAmount,
  reconciliation,
}: YearCashFlowSankeyProps) {
  const [container, width] = useMeasuredChartWidth();
  const data = useMemo(() => toChartData(view, year, displayAmount), [view, year, displayAmount]);
  // Amounts arrive in plan dollars and must pass through `displayAmount` with their year before
  // formatting, or the spoken totals would disagree with the chart.
  const money = (planDollars: number) => fmtMoney(displayAmount(year, planDollars));
  return (
    <>
      <figure
        ref={container}
        className={styles['chart']}
        aria-label={chartAriaLabel(viewId, year, reconciliation, money)}
      >
        {data.nodes.length === 0 || data.links.length === 0 ? (
          <p>No lines to graph in this view.</p>
        ) : (
          <Sankey
            width={width}
            height={Math.max(LEAST_HEIGHT, HEIGHT_PER_NODE * data.nodes.length)}
            data={data}
            nodeWidth={12}
            nodePadding={NODE_PADDING}
            iterations={32}
            margin={MARGIN}
            // As listed: the engine's order says more than the sizes.
            sort={false}
            node={YearCashFlowSankeyNode}
            link={{ stroke: 'var(--line)', strokeOpacity: 1 }}
          >
            <Tooltip isAnimationActive={false} content={<YearCashFlowSankeyTooltip />} />
          </Sankey>
        )}
        <YearCashFlowSankeyNodeMap data={data} />
      </figure>
      <YearCashFlowSankeyLegend view={view} viewId={viewId} />
    </>
  );
}

/**
 * The totals come from the reconciliation, not from adding up the drawn links. Transfers are
 * summed up by debits and credits, every other view by sources, funded uses and shortfall.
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
 * Stands in until the figure has been measured, and again whenever the measured width is 0.
 */
const FALLBACK_CHART_WIDTH = 720;
const MIN_CHART_WIDTH = 560;

/** As wide as its place. Below a point it scrolls instead, or its labels would lie on each other. */
function useMeasuredChartWidth(): readonly [RefObject<HTMLElement | null>, number] {
  const container = useRef<HTMLElement>(null);
  const [width, setWidth] = useState(FALLBACK_CHART_WIDTH);
  useEffect(() => {
    const measured = container.current;
    if (!measured) return;
    const measure = () => {
      // `||` catches a width of 0, as an element without layout has. So 0 gives 720, 400 is raised
      // to 560, and 900 stays 900.
      const inner = Math.floor(measured.clientWidth) || FALLBACK_CHART_WIDTH;
      setWidth(Math.max(MIN_CHART_WIDTH, inner));
    };
    const sizes = new ResizeObserver(measure);
    sizes.observe(measured);
    // Measures at once instead of waiting for the observer's first report.
    measure();
    // Stops observing on unmount, so no width is set for a chart that is gone.
    return () => sizes.disconnect();
  }, []);
  return [container, width];
}

/** Each node's whole name and amount, for whoever cannot see the chart. */
function YearCashFlowSankeyNodeMap({ data }: { readonly data: FlowChartData }) {
  return (
    <ul className={hidden['hidden']}>
      {data.nodes.map(({ id, label, amountLabel, unresolved }) => (
        <li key={id}>
          {label}
          {unresolved && ' Unresolved'} {amountLabel}
        </li>
      ))}
    </ul>
  );
}

interface LegendProps {
  readonly view: YearCashFlowView;
  readonly viewId: ViewName;
}

function YearCashFlowSankeyLegend({ view, viewId }: LegendProps) {
  // One unfunded node or link is enough to bring in the hatched entry. The transfers legend does
  // not use this.
  const hasUnfunded =
    view.nodes.some(isUnfundedNode) || view.links.some(({ flag }) => flag === 'unfunded');
  const series =
    viewId === 'transfers'
      ? [{ label: 'Transfer', color: NODE_COLOR.transfer }]
      : [
          { label: 'Sources', color: NODE_COLOR.source },
          { label: 'Household cash', color: NODE_COLOR.hub },
          { label: 'Funded uses', color: NODE_COLOR.fundedUse },
          ...(hasUnfunded ? [{ label: 'Unfunded', color: UNFUNDED_COLOR, isHatched: true }] : []),
        ];
  // `kind` holds what is left of an entry besides its label and color. Hatching is told by the
  // presence of the key, so an entry with `isHatched: false` would be hatched too.
  return (
    <ul className={styles['legend']}>
      {series.map(({ label, color, ...kind }) => (
        <li key={label}>
          <span
            aria-hidden="true"
            data-hatched={'isHatched' in kind}
            style={{ '--swatch': color } as CSSProperties}
          />
          {label}
        </li>
      ))}
    </ul>
  );
}

/**
 * The record lies two levels down: the tooltip entry's `payload` is the hovered element, whose own
 * `payload` is the data behind it.
 */
interface TooltipProps {
  readonly active?: boolean;
  readonly payload?: readonly { readonly payload?: { readonly payload?: unknown } }[];
}

/**
 * Covers nodes and links alike. All fields are optional because the record is cast, not checked.
 */
interface TooltipRecord {
  readonly label?: string;
  readonly kindLabel?: string;
  readonly amountLabel?: string;
  readonly source?: unknown;
}

function YearCashFlowSankeyTooltip({ active = false, payload = [] }: TooltipProps) {
  const record = payload[0]?.payload?.payload as TooltipRecord | undefined;
  // The label also serves as the test that the cast record is usable; without one no box is drawn.
  if (!active || !record?.label) return null;
  const { label, kindLabel, amountLabel } = record;
  // Comparing with undefined keeps a `source` of 0 counting as a link.
  const isLink = record.source !== undefined;
  // A node shows its name, amount and kind on three lines. A link leads with kind and amount, and
  // adds its label only where that differs from the kind, so the same word is not shown twice.
  return (
    <div style={chartTooltipStyle}>
      <div>{isLink ? `${kindLabel}: ${amountLabel}` : label}</div>
      {!isLink && <div>{amountLabel}</div>}
      <small>{isLink ? label !== kindLabel && label : kindLabel}</small>
    </div>
  );
}
