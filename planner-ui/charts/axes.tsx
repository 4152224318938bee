import type { BaseTickContentProps } from 'recharts';
import styles from './axes.module.css';

/** The settings that the axes share in all charts of plans. */
export const AXIS = {
  axisLine: false,
  tickLine: false,
  tick: AxisLabel,
  // Shows all given ticks. Otherwise the charting library would measure every label to find out
  // which ones fit.
  interval: 0,
} as const;

/**
 * Replaces the charting library's own labels, which measure their words: the browser would have to
 * lay out the whole page again for each chart.
 */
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
