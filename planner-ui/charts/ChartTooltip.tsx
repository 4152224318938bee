import styles from './ChartTooltip.module.css';
import { chartTooltipStyle } from './chartStyle.ts';

interface ChartTooltipProps {
  /** Writes a value of the chart: `fmtMoney` for amounts. */
  readonly format: (value: number) => string;
  /** Whether a value is shown. By default, all finite numbers are. */
  readonly isShown?: (value: unknown) => boolean;
  // The chart sets the following properties.
  readonly active?: boolean;
  readonly label?: string | number;
  readonly payload?: readonly {
    readonly name?: string | number;
    readonly value?: unknown;
  }[];
}

/**
 * Shows a chart's values at the place that the user points at or reaches with the arrow keys. The
 * last series comes first, because it is at the top of a stack.
 */
export function ChartTooltip({
  format,
  isShown = Number.isFinite,
  active = false,
  label,
  payload = [],
}: ChartTooltipProps) {
  const entries = payload.filter(({ value }) => isShown(value));
  if (!active || entries.length === 0) return null;
  return (
    <div role="status" style={chartTooltipStyle}>
      <strong>{label}</strong>
      <dl className={styles['amounts']}>
        {entries.toReversed().map(({ name, value }) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{format(Number(value))}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
