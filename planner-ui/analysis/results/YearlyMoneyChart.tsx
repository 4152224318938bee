import { type ReactNode, useId } from 'react';
import {
  Area,
  Bar,
  CartesianGrid,
  ComposedChart,
  Line,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import { sumOf } from '#engine/foundation/sumOf.ts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { AXIS } from '../../charts/axes.tsx';
import { ChartFrame, type ChartSeries } from '../../charts/ChartFrame.tsx';
import { ChartTooltip } from '../../charts/ChartTooltip.tsx';
import { END_LABEL_WIDTH } from '../../charts/EndLabel.tsx';
import { HatchPattern } from '../../charts/HatchPattern.tsx';
import { amountTicks, yearTicks } from '../../charts/ticks.ts';
import { DataTable } from '../../kit/DataTable.tsx';

/** A year with the amounts of each series. */
export type ChartRow = Readonly<Record<string, number | null>> & { readonly year: number };

interface YearlyMoneyChartProps {
  readonly title: string;
  readonly rows: readonly ChartRow[];
  readonly series: readonly ChartSeries[];
  /**
   * `areas` stacks balances at the end of each year, `bars` stacks amounts that a year brings or
   * takes, and `lines` draws each series by itself.
   */
  readonly kind?: 'areas' | 'bars' | 'lines';
  readonly height?: number;
  /** The highest amount that the axis has to reach, where charts share a scale. */
  readonly highest?: number;
  /** Marks and labels within the drawing. */
  readonly children?: ReactNode;
}

const HEIGHT = 240;
/** Smaller amounts are rounding errors. */
const LEAST_PART = 0.5;
/** Leaves room for an `EndLabel` in every chart, so that the years of several charts line up. */
const MARGIN = { top: 24, right: END_LABEL_WIDTH, bottom: 0, left: 0 };

export function YearlyMoneyChart({
  title,
  rows,
  series,
  kind = 'lines',
  height = HEIGHT,
  highest = highestOf(rows, series, kind),
  children,
}: YearlyMoneyChartProps) {
  const hatchId = useId();
  const isWhole = kind !== 'lines';
  // Leaves out the parts of a whole that are always zero, because few households have all of them.
  const isShown = (amount: unknown) =>
    typeof amount === 'number' && (!isWhole || amount > LEAST_PART);
  const shown = series.filter(({ key }) => rows.some((row) => isShown(row[key])));
  const [first] = rows;
  const last = rows.at(-1);
  if (shown.length === 0 || !first || !last) return <p>Nothing in any year.</p>;
  const ticks = amountTicks(highest);
  return (
    <ChartFrame
      title={title}
      height={height}
      series={shown}
      figures={<FiguresTable title={title} rows={rows} series={shown} />}
    >
      <ResponsiveContainer>
        <ComposedChart data={[...rows]} margin={MARGIN} barCategoryGap={0} aria-label={title}>
          <CartesianGrid vertical={false} stroke="var(--line)" />
          <XAxis dataKey="year" scale="band" ticks={yearTicks(first.year, last.year)} {...AXIS} />
          <YAxis
            width={64}
            ticks={ticks}
            domain={[0, ticks.at(-1) ?? 0]}
            tickFormatter={fmtMoneyCompact}
            {...AXIS}
          />
          <Tooltip
            isAnimationActive={false}
            cursor={{ fill: 'var(--ink)', fillOpacity: 0.06, stroke: 'var(--line-strong)' }}
            content={<ChartTooltip format={fmtMoney} isShown={isShown} />}
          />
          {shown
            .filter(({ hatched }) => hatched)
            .map(({ key, color }) => (
              <HatchPattern key={key} id={hatchId} color={color} />
            ))}
          {shown.map((one) =>
            drawn(one.hatched ? { ...one, color: `url(#${hatchId})` } : one, kind),
          )}
          {children}
        </ComposedChart>
      </ResponsiveContainer>
    </ChartFrame>
  );
}

function drawn(
  { key, label, color, dashed = false }: ChartSeries,
  kind: 'areas' | 'bars' | 'lines',
) {
  const common = { dataKey: key, name: label, isAnimationActive: false };
  const part = { stackId: 'all', fill: color, stroke: 'var(--card)' };
  if (kind === 'areas') {
    return <Area key={key} {...common} {...part} type="linear" fillOpacity={1} />;
  }
  if (kind === 'bars') return <Bar key={key} {...common} {...part} strokeWidth={1} />;
  return (
    <Line
      key={key}
      {...common}
      type="linear"
      dot={false}
      stroke={color}
      strokeWidth={dashed ? 2 : 3}
      strokeDasharray={dashed ? '6 4' : 'none'}
    />
  );
}

function highestOf(
  rows: readonly ChartRow[],
  series: readonly ChartSeries[],
  kind: YearlyMoneyChartProps['kind'],
): number {
  const amountsOf = (row: ChartRow) => series.map(({ key }) => row[key] ?? 0);
  return Math.max(
    ...rows.map((row) => (kind === 'lines' ? Math.max(...amountsOf(row)) : sumOf(amountsOf(row)))),
  );
}

type FiguresTableProps = Pick<YearlyMoneyChartProps, 'title' | 'rows' | 'series'>;

function FiguresTable({ title, rows, series }: FiguresTableProps) {
  return (
    <DataTable
      dense
      label={`${title}: figures`}
      columns={[
        { title: 'Year', cell: ({ year }) => year },
        ...series.map(({ key, label }) => ({
          title: label,
          cell: (row: ChartRow) => fmtMoney(row[key] ?? 0),
        })),
      ]}
      rows={rows}
      rowKey={({ year }) => year}
    />
  );
}
