import { usePlotArea, useYAxisScale } from 'recharts';
import styles from './EndLabel.module.css';

/** What a chart with end labels keeps free at its right side. */
export const END_LABEL_WIDTH = 76;

interface EndLabelProps {
  /** Where the line ends, on the chart's axis of values. */
  readonly at: number;
  /** In bold: the last value, or the line's name. */
  readonly value: string;
  /** Up to two soft lines below it. */
  readonly lines?: readonly string[];
  readonly color?: string;
}

/** Stands inside a chart, at the end of a line, and says what the line is and where it got. */
export function EndLabel({ at, value, lines = [], color = 'var(--ink)' }: EndLabelProps) {
  const area = usePlotArea();
  const y = useYAxisScale()?.(at);
  if (!area || y === undefined) return null;
  const x = area.x + area.width + 8;
  return (
    <text y={y} className={styles['label']}>
      <tspan x={x} dy="0.36em" fill={color} className={styles['value']}>
        {value}
      </tspan>
      {lines.map((line) => (
        <tspan key={line} x={x} dy="1.3em">
          {line}
        </tspan>
      ))}
    </text>
  );
}
