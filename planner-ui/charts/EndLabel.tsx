import { usePlotArea, useYAxisScale } from 'recharts';
import styles from './EndLabel.module.css';

/** The width that `YearlyMoneyChart` keeps free at its right side for end labels. */
export const END_LABEL_WIDTH = 76;

interface EndLabelProps {
  /** Where the label stands, as a value of the y-axis. */
  readonly at: number;
  /** In bold: the chart's last value, or the name of a line. */
  readonly value: string;
  /** Up to two lines of softer text below `value`. */
  readonly lines?: readonly string[];
  readonly color?: string;
}

/** A label to the right of a chart's last year. It says what ends there, or at which value. */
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
