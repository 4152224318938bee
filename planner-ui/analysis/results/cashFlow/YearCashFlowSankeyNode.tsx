/*
 * Draws a node of the Sankey chart: a box, with a name and the amount below it on one side of the
 * box. The full name, kind and amount are in the title element, which browsers show on hover.
 * Unfunded nodes get a dashed outline.
 */
import type { NodeProps } from 'recharts/types/chart/Sankey.js';
import { HatchPattern } from '../../../charts/HatchPattern.tsx';
import {
  type FlowChartNode,
  isUnfundedNode,
  UNFUNDED_COLOR,
  UNFUNDED_HATCH_ID,
} from './flowChartData.ts';

/** In characters. Longer labels are shortened. */
const LABEL_MAX = 20;
const LABEL_PX = 16;
const AMOUNT_PX = 13.6;
const LINE_GAP = 4;
/** The distance between a box and its text. */
const TEXT_GAP = 6;
/** Nodes further right than this have their text on the right side. */
const LEFT_HALF = 280;

/** A node's box, with its name and amount beside it. */
export function YearCashFlowSankeyNode({ x, y, width, height, payload, index }: NodeProps) {
  const node = payload as unknown as FlowChartNode;
  const { id, flag, side, label, kindLabel, amountLabel, unresolved, fill } = node;
  // A node without size in the layout, as for $0, still gets a visible box of 12.
  const boxWidth = width > 0 ? width : 12;
  const boxHeight = height > 0 ? height : 12;
  const isUnfunded = isUnfundedNode(node);
  const isRight = side === 'fundedUse' || side === 'unfundedUse' || x > LEFT_HALF;
  const textX = isRight ? x + boxWidth + TEXT_GAP : x - TEXT_GAP;
  // SVG places text by its baseline. The two lines and their gap take 33.6, so in a box of height
  // 50 the first baseline lies 8.2 + 16 = 24.2 below the top. In a box of 12 it lies at 5.2, and
  // the text reaches past both edges.
  const textY = y + (boxHeight - LABEL_PX - AMOUNT_PX - LINE_GAP) / 2 + LABEL_PX;
  // Keeps 19 characters and the ellipsis, 20 in all.
  const shownLabel = label.length > LABEL_MAX ? `${label.slice(0, LABEL_MAX - 1)}…` : label;
  // The first node also defines the hatch pattern, so that its id occurs once per chart.
  return (
    <g data-node={id} data-flag={flag} data-unresolved={unresolved || undefined}>
      {index === 0 && <HatchPattern id={UNFUNDED_HATCH_ID} color={UNFUNDED_COLOR} />}
      <rect
        x={x}
        y={y}
        width={boxWidth}
        height={boxHeight}
        rx={2}
        fill={fill}
        stroke={isUnfunded ? UNFUNDED_COLOR : 'var(--line)'}
        strokeDasharray={isUnfunded ? '3 2' : undefined}
      />
      <text textAnchor={isRight ? 'start' : 'end'} fill="var(--ink)">
        <title>{`${label} (${kindLabel}): ${amountLabel}`}</title>
        <tspan x={textX} y={textY} fontSize={LABEL_PX}>
          {shownLabel}
          {unresolved && ' Unresolved'}
        </tspan>
        <tspan x={textX} dy={AMOUNT_PX + LINE_GAP} fontSize={AMOUNT_PX} fill="var(--ink-soft)">
          {amountLabel}
        </tspan>
      </text>
    </g>
  );
}
