import { usePlotArea, useYAxisScale } from 'recharts';
import styles from './EndLabel.module.css';

/** The width that a chart keeps free at its right side for end labels. */
export const END_LABEL_WIDTH = 76;

interface EndLabelProps {
  /** The value at which the line ends. */
  readonly at: number;
  /** In bold: the last value, or the line's name. */
  readonly value: string;
  /** Up to two lines of softer text below `value`. */
  readonly lines?: readonly string[];
  readonly color?: string;
}

/**
 * A label inside a chart, at the end of a line. It says what the line is and which value it has
 * reached.
 */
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
