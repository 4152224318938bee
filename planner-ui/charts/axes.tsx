import type { BaseTickContentProps } from 'recharts';
import styles from './axes.module.css';

/** What both axes of every chart have in common. */
export const AXIS = {
  axisLine: false,
  tickLine: false,
  tick: AxisLabel,
  // All that are asked for, or every label would be measured to find out which fit.
  interval: 0,
} as const;

/** The library's own labels measure their words, which lays out the whole page anew for each chart. */
function AxisLabel({
  x,
  y,
  textAnchor,
  verticalAnchor,
  payload,
  index,
  tickFormatter = String,
}: BaseTickContentProps) {
  return (
    <text
      x={x}
      y={y}
      dy={verticalAnchor === 'middle' ? '0.36em' : '0.71em'}
      textAnchor={textAnchor}
      className={styles['label']}
    >
      {tickFormatter(payload.value, index)}
    </text>
  );
}
