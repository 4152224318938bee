import {
  Area,
  AreaChart,
  type BaseTickContentProps,
  CartesianGrid,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { ChartFrame, type ChartSeries } from '../../kit/ChartFrame.tsx';
import { chartTooltipStyle } from '../../kit/chartStyle.ts';
import styles from './YearlyMoneyChart.module.css';

/** A year with the amounts of each series. */
export type ChartRow = Readonly<Record<string, number | null>> & { readonly year: number };

interface YearlyMoneyChartProps {
  readonly title: string;
  readonly rows: readonly ChartRow[];
  readonly series: readonly ChartSeries[];
  /** Whether the series make up a whole. Else each is a line of its own. */
  readonly stacked?: boolean;
}

const HEIGHT = 280;
/** Less is what rounding left. */
const LEAST_PART = 0.5;
const AXIS = {
  axisLine: false,
  tickLine: false,
  tick: AxisLabel,
  // All that are asked for, or every label would be measured to find out which fit.
  interval: 0,
} as const;

export function YearlyMoneyChart({ title, rows, series, stacked = false }: YearlyMoneyChartProps) {
  // Of the parts of a whole, few households have all.
  const isShown = (amount: unknown) =>
    typeof amount === 'number' && (!stacked || amount > LEAST_PART);
  const shown = series.filter(({ key }) => rows.some((row) => isShown(row[key])));
  if (shown.length === 0) return <p>Nothing in any year.</p>;
  return (
    <ChartFrame title={title} height={HEIGHT} series={shown}>
      <ResponsiveContainer>
        <AreaChart
          data={[...rows]}
          margin={{ top: 8, right: 20, bottom: 0, left: 8 }}
          aria-label={title}
        >
          <CartesianGrid vertical={false} stroke="var(--line)" />
          <XAxis dataKey="year" ticks={yearTicks(rows)} {...AXIS} />
          <YAxis width={64} tickFormatter={fmtMoneyCompact} {...AXIS} />
          <Tooltip isAnimationActive={false} content={<TooltipContent isShown={isShown} />} />
          {shown.map(({ key, label, color, dashed = false }) => (
            <Area
              key={key}
              dataKey={key}
              name={label}
              type="linear"
              isAnimationActive={false}
              {...(stacked
                ? { stackId: 'all', fill: color, fillOpacity: 1, stroke: 'var(--card)' }
                : {
                    fill: 'none',
                    stroke: color,
                    strokeWidth: dashed ? 2 : 3,
                    strokeDasharray: dashed ? '6 4' : 'none',
                  })}
            />
          ))}
        </AreaChart>
      </ResponsiveContainer>
    </ChartFrame>
  );
}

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

const MOST_TICKS = 8;

/** From the first year on, in steps that people count in. */
function yearTicks(rows: readonly ChartRow[]): number[] {
  const step = [1, 2, 5, 10].find((years) => rows.length <= years * MOST_TICKS) ?? 20;
  return rows.filter((_, index) => index % step === 0).map(({ year }) => year);
}

interface TooltipContentProps {
  readonly isShown: (amount: unknown) => boolean;
  readonly active?: boolean;
  readonly label?: string | number;
  readonly payload?: readonly {
    readonly name?: string | number;
    readonly value?: unknown;
  }[];
}

function TooltipContent({ isShown, active = false, label, payload = [] }: TooltipContentProps) {
  const entries = payload.filter(({ value }) => isShown(value));
  if (!active || entries.length === 0) return null;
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
