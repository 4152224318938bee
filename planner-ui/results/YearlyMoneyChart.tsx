/*
 * Draws yearly amounts with recharts inside a shared chart frame, either as stacked areas or as
 * separate lines. The key of a series picks its column in the rows, and its label becomes the name
 * that the tooltip lists. The tooltip receives the hovered year's values from recharts and filters
 * them before showing them.
 */
import {
  Area,
  CartesianGrid,
  ComposedChart,
  Line,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import { fmtMoney, fmtMoneyCompact } from '../explain/moneyFormats.ts';
import { ChartFrame, type ChartSeries } from '../kit/ChartFrame.tsx';
import { chartTooltipStyle } from '../kit/chartStyle.ts';
import styles from './YearlyMoneyChart.module.css';

/** A year with the amounts of each series. */
export type ChartRow = Readonly<Record<string, number | null>> & { readonly year: number };

interface YearlyMoneyChartProps {
  readonly title: string;
  readonly height?: number;
  /**
   * A null amount leaves a gap in a line, since recharts does not connect across nulls unless told
   * to.
   */
  readonly rows: readonly ChartRow[];
  /**
   * The order counts when stacked: the first series lies at the bottom.
   */
  readonly series: readonly ChartSeries[];
  /** Whether the series make up a whole. Else each is a line of its own. */
  readonly stacked?: boolean;
}

const TICK = { fill: 'var(--ink-soft)', fontSize: 13 };

export function YearlyMoneyChart({
  title,
  height = 280,
  rows,
  series,
  stacked = false,
}: YearlyMoneyChartProps) {
  // The rows are copied, so the caller's readonly array itself is not handed to the chart library.
  // Stacked areas add up because they share one `stackId`. `dashed` affects lines only, and makes
  // them thinner as well: 2 instead of 3.
  return (
    <ChartFrame title={title} height={height} series={series}>
      <ResponsiveContainer width="100%" height="100%">
        <ComposedChart data={[...rows]} margin={{ top: 8, right: 20, bottom: 0, left: 8 }}>
          <title>{title}</title>
          <CartesianGrid vertical={false} stroke="var(--line)" />
          <XAxis dataKey="year" axisLine={false} tickLine={false} tick={TICK} minTickGap={40} />
          <YAxis
            width={64}
            axisLine={false}
            tickLine={false}
            tick={TICK}
            tickFormatter={fmtMoneyCompact}
          />
          <Tooltip isAnimationActive={false} content={<NonZeroTooltipContent />} />
          {series.map(({ key, label, color, dashed = false }) =>
            stacked ? (
              <Area
                key={key}
                dataKey={key}
                name={label}
                stackId="all"
                type="linear"
                fill={color}
                fillOpacity={1}
                stroke="var(--card)"
                strokeWidth={1}
                isAnimationActive={false}
              />
            ) : (
              <Line
                key={key}
                dataKey={key}
                name={label}
                type="linear"
                dot={false}
                stroke={color}
                strokeWidth={dashed ? 2 : 3}
                {...(dashed && { strokeDasharray: '6 4' })}
                isAnimationActive={false}
              />
            ),
          )}
        </ComposedChart>
      </ResponsiveContainer>
    </ChartFrame>
  );
}

/**
 * All optional, because the element is created without props and recharts fills them in when it
 * renders the tooltip.
 */
interface TooltipContentProps {
  readonly active?: boolean;
  readonly label?: string | number;
  readonly payload?: readonly {
    readonly name?: string | number;
    readonly value?: unknown;
    readonly color?: string;
  }[];
}

/** Leaves out what a year does not have. */
function NonZeroTooltipContent({ active = false, label, payload = [] }: TooltipContentProps) {
  // `Number(null)` is 0 and `Number(undefined)` is NaN, so both fall out here, as do negative
  // amounts. An amount of 0.4 is dropped and 0.6 is kept.
  const entries = payload.filter(({ value }) => Number(value) > 0.5);
  // A year in which nothing is left shows no box, rather than one with only the year in it.
  if (!active || entries.length === 0) return null;
  // Stacked series build upward, so the reversed list reads from top to bottom as the areas lie.
  // `toReversed` makes a copy and leaves the payload's order alone.
  return (
    <div role="status" style={chartTooltipStyle}>
      <strong>{label}</strong>
      <dl className={styles['amounts']}>
        {entries.toReversed().map(({ name, value }) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{fmtMoney(Number(value))}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
