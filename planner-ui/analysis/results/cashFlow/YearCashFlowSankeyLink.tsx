/*
 * Draws a link of the Sankey chart as a curved band. The band is a closed shape filled without a
 * stroke, and its upper and lower edges are drawn again as separate lines, so no line runs along
 * the nodes at its ends.
 */
import type { LinkProps } from 'recharts/types/chart/Sankey.js';
import { dataColor } from '../../../charts/chartStyle.ts';
import type { FlowChartLink } from './flowChartData.ts';

/** A band between two nodes. It is dashed and empty for a use that was not paid. */
export function YearCashFlowSankeyLink({
  sourceX,
  targetX,
  sourceY,
  targetY,
  sourceControlX,
  targetControlX,
  linkWidth,
  payload,
}: LinkProps) {
  const { flag } = payload as unknown as FlowChartLink;
  const isUnfunded = flag === 'unfunded';
  // A band of less than one pixel is drawn one pixel wide, so half is at least 0.5 and the two
  // edges do not coincide.
  const half = Math.max(linkWidth, 1) / 2;
  const edge = (side: number) => [
    `${sourceX},${sourceY + side}`,
    `C${sourceControlX},${sourceY + side} ${targetControlX},${targetY + side} ${targetX},${targetY + side}`,
  ];
  // Runs along the lower edge from target to source, against the direction of edge, to close the
  // outline.
  const back = `C${targetControlX},${targetY + half} ${sourceControlX},${sourceY + half} ${sourceX},${sourceY + half}`;
  const upper = edge(-half);
  const lower = edge(half);
  return (
    <g>
      <path
        d={`M${upper.join(' ')} L${targetX},${targetY + half} ${back} Z`}
        fill={isUnfunded ? 'transparent' : dataColor('muted')}
        fillOpacity={0.35}
      />
      {[upper, lower].map((line) => (
        <path
          key={line.join()}
          d={`M${line.join(' ')}`}
          fill="none"
          stroke={dataColor('muted')}
          strokeDasharray={isUnfunded ? '4 3' : undefined}
        />
      ))}
    </g>
  );
}
