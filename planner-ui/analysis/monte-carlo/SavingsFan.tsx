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
import type { FanYear, MonteCarloSummary } from '#engine/montecarlo/monteCarloSummary.ts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { AXIS } from '../../charts/axes.tsx';
import { ChartFrame } from '../../charts/ChartFrame.tsx';
import { ChartTooltip } from '../../charts/ChartTooltip.tsx';
import { dataColor } from '../../charts/chartStyle.ts';
import { EndLabel } from '../../charts/EndLabel.tsx';
import { amountTick, amountTicks, yearTicks } from '../../charts/ticks.ts';
import { DataTable } from '../../kit/DataTable.tsx';

const TITLE = 'Savings in poor, middle and good markets, year by year';
export const FAN_HEIGHT = 260;
const MARGIN = { top: 12, right: 116, bottom: 0, left: 0 };
/** The height of a label with two lines below its amount, as a share of the chart's height. */
const LABEL_SHARE = 0.24;
/**
 * The lowest place of a label, as a share of the chart's height. A lower label would reach down to
 * the years.
 */
const LEAST_LABEL_SHARE = 0.18;

const LINES = [
  { key: 'p10', label: '1 in 10 markets is below' },
  { key: 'p50', label: 'Middle market' },
  { key: 'p90', label: '1 in 10 markets is above' },
] as const;

/** Draws the savings by year: the middle market, and a band without the best and worst tenth. */
export function SavingsFan({ summary }: { readonly summary: MonteCarloSummary }) {
  const { fan } = summary;
  const [first] = fan;
  const last = fan.at(-1);
  if (!first || !last) return null;
  const ticks = amountTicks(Math.max(...fan.map(({ p90 }) => p90)));
  const top = ticks.at(-1) ?? 0;
  return (
    <ChartFrame title={TITLE} height={FAN_HEIGHT} figures={<FanFigures fan={fan} />}>
      <ResponsiveContainer>
        <ComposedChart data={[...fan]} margin={MARGIN} aria-label={TITLE}>
          <CartesianGrid vertical={false} stroke="var(--line)" />
          <XAxis dataKey="year" ticks={yearTicks(first.year, last.year)} {...AXIS} />
          <YAxis width={64} ticks={ticks} domain={[0, top]} tickFormatter={amountTick} {...AXIS} />
          <Tooltip
            isAnimationActive={false}
            cursor={{ stroke: 'var(--line-strong)' }}
            content={<ChartTooltip format={fmtMoney} />}
          />
          <Area
            dataKey={({ p10, p90 }: FanYear) => [p10, p90]}
            type="linear"
            stroke="none"
            fill={dataColor(1)}
            fillOpacity={0.2}
            activeDot={false}
            isAnimationActive={false}
          />
          {LINES.map(({ key, label }) => (
            <Line
              key={key}
              dataKey={key}
              name={label}
              type="linear"
              dot={false}
              activeDot={key === 'p50'}
              stroke={key === 'p50' ? dataColor(1) : 'none'}
              strokeWidth={3}
              isAnimationActive={false}
            />
          ))}
          {endLabels(summary, last, top).map((label) => (
            <EndLabel key={label.lines.join(' ')} {...label} />
          ))}
        </ComposedChart>
      </ResponsiveContainer>
    </ChartFrame>
  );
}

/** Labels for the savings in the last year, the lowest first, moved apart so that none overlap. */
function endLabels({ pathCount, downsideRisk }: MonteCarloSummary, last: FanYear, top: number) {
  const { failingPathCount } = downsideRisk;
  const [count, all] = [failingPathCount, pathCount].map((paths) => paths.toLocaleString('en-US'));
  const labels = [
    {
      at: last.p10,
      lines: last.p10 > 0 ? ['1 in 10 markets', 'ends lower'] : [`${count} of ${all}`, 'run out'],
    },
    { at: last.p50, lines: ['middle market'], color: dataColor(1) },
    { at: last.p90, lines: ['1 in 10 markets', 'ends higher'] },
  ];
  let lowest = LEAST_LABEL_SHARE * top;
  return labels.map(({ at, ...label }) => {
    const shownAt = Math.max(at, lowest);
    lowest = shownAt + LABEL_SHARE * top;
    return { ...label, at: shownAt, value: fmtMoneyCompact(at) };
  });
}

function FanFigures({ fan }: Pick<MonteCarloSummary, 'fan'>) {
  return (
    <DataTable
      label={`${TITLE}: figures`}
      columns={[
        { title: 'Year', cell: ({ year }) => year },
        ...LINES.map(({ key, label }) => ({
          title: label,
          cell: (row: FanYear) => fmtMoney(row[key]),
        })),
      ]}
      rows={fan}
      rowKey={({ year }) => year}
    />
  );
}
