import {
  Bar,
  CartesianGrid,
  ComposedChart,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import type { MonteCarloSummary } from '#engine/montecarlo/monteCarloSummary.ts';
import { AXIS } from '../../charts/axes.tsx';
import { ChartFrame } from '../../charts/ChartFrame.tsx';
import { ChartTooltip } from '../../charts/ChartTooltip.tsx';
import { dataColor } from '../../charts/chartStyle.ts';
import { EndLabel } from '../../charts/EndLabel.tsx';
import { StepLine } from '../../charts/StepLine.tsx';
import { amountTicks, yearTicks } from '../../charts/ticks.ts';
import { histogramBars } from '../../explain/histogramBars.ts';
import { Card, CardPart, CardParts } from '../../kit/Card.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { ChartToCome } from './ChartToCome.tsx';

interface EndingsCardProps {
  /** The result of the simulation. Null until the first one ends. */
  readonly summary: MonteCarloSummary | null;
  readonly isOutdated: boolean;
  /** The plan's last year. */
  readonly endYear: number;
}

const HEIGHT = 200;

/** Shows when the money runs out in the markets where it does, and how much is left at the end. */
export function EndingsCard({ summary, isOutdated, endYear }: EndingsCardProps) {
  return (
    <Card title="How the markets end" isOutdated={isOutdated}>
      <CardParts>
        <CardPart title="When the money runs out" note="share of markets">
          {summary === null ? (
            <ChartToCome height={HEIGHT} />
          ) : summary.downsideRisk.failingPathCount === 0 ? (
            <p>It lasts in every market.</p>
          ) : (
            <DepletionChart {...summary} />
          )}
        </CardPart>
        <CardPart
          title={`What is left in ${summary?.fan.at(-1)?.year ?? endYear}`}
          note="number of markets"
        >
          {summary === null ? <ChartToCome height={HEIGHT} /> : <EndingsChart {...summary} />}
        </CardPart>
      </CardParts>
    </Card>
  );
}

interface DepletionRow {
  readonly year: number;
  /** The markets in which the money runs out in `year`, in percent. `byThen` adds earlier years. */
  readonly inYear: number;
  readonly byThen: number;
}

const percent = (value: number): string => `${Number(value.toFixed(2))}%`;

function DepletionChart({ fan, depletionProbabilityByYear }: MonteCarloSummary) {
  const title = 'Share of markets in which the money runs out, year by year';
  const rows = depletionRows({ fan, depletionProbabilityByYear });
  const [first, last] = [rows[0], rows.at(-1)];
  if (!first || !last) return null;
  const ticks = amountTicks(last.byThen);
  return (
    <ChartFrame
      title={title}
      height={HEIGHT}
      series={[
        { key: 'byThen', label: 'by the end of the year', color: 'var(--ink-soft)' },
        { key: 'inYear', label: 'in that year', color: dataColor(5) },
      ]}
      figures={
        <DataTable
          label={`${title}: figures`}
          columns={[
            { title: 'Year', cell: ({ year }) => year },
            { title: 'In that year', cell: ({ inYear }) => percent(inYear) },
            { title: 'By the end of the year', cell: ({ byThen }) => percent(byThen) },
          ]}
          rows={rows}
          rowKey={({ year }) => year}
        />
      }
    >
      <ResponsiveContainer>
        <ComposedChart
          data={rows}
          margin={{ top: 12, right: 48, bottom: 0, left: 0 }}
          barCategoryGap={1}
          aria-label={title}
        >
          <CartesianGrid vertical={false} stroke="var(--line)" />
          <XAxis dataKey="year" scale="band" ticks={yearTicks(first.year, last.year)} {...AXIS} />
          <YAxis
            width={48}
            ticks={ticks}
            domain={[0, ticks.at(-1) ?? 0]}
            tickFormatter={percent}
            {...AXIS}
          />
          <Tooltip
            isAnimationActive={false}
            cursor={{ fill: 'var(--ink)', fillOpacity: 0.06 }}
            content={<ChartTooltip format={percent} />}
          />
          <Bar dataKey="inYear" name="In that year" fill={dataColor(5)} isAnimationActive={false} />
          <StepLine points={rows.map(({ year, byThen }) => ({ year, value: byThen }))} />
          <EndLabel at={last.byThen} value={percent(last.byThen)} />
        </ComposedChart>
      </ResponsiveContainer>
    </ChartFrame>
  );
}

/** Returns a row for every simulated year, even if no market fails in it. */
function depletionRows({
  fan,
  depletionProbabilityByYear,
}: Pick<MonteCarloSummary, 'fan' | 'depletionProbabilityByYear'>): DepletionRow[] {
  const byYear = new Map(depletionProbabilityByYear.map((row) => [row.year, row]));
  let byThen = 0;
  return fan.map(({ year }) => {
    const failing = byYear.get(year);
    if (failing) byThen = failing.cumulativeProbability * 100;
    return { year, inYear: (failing?.probability ?? 0) * 100, byThen };
  });
}

/** Labels every seventh of the thirty bars, because the amounts need that much room. */
const LABELLED_BARS = 7;

function EndingsChart({ fan, endingInvestable }: MonteCarloSummary) {
  const title = `Savings that are left in ${fan.at(-1)?.year}, by number of markets`;
  const bars = histogramBars(endingInvestable.histogram).map((bar, place) => ({ ...bar, place }));
  const ticks = amountTicks(Math.max(...bars.map(({ count }) => count)));
  const count = (value: number) => value.toLocaleString('en-US');
  return (
    <ChartFrame
      title={title}
      height={HEIGHT}
      figures={
        <DataTable
          label={`${title}: figures`}
          columns={[
            { title: 'About', cell: ({ label }) => label },
            { title: 'Markets', cell: (bar) => count(bar.count) },
          ]}
          rows={bars}
          rowKey={({ place }) => place}
        />
      }
    >
      <ResponsiveContainer>
        <ComposedChart
          data={bars}
          margin={{ top: 12, right: 20, bottom: 0, left: 0 }}
          barCategoryGap={1}
          aria-label={title}
        >
          <CartesianGrid vertical={false} stroke="var(--line)" />
          <XAxis
            dataKey="place"
            scale="band"
            ticks={bars.flatMap(({ place }) => (place % LABELLED_BARS === 0 ? place : []))}
            tickFormatter={(place: number) => bars[place]?.label ?? ''}
            {...AXIS}
          />
          <YAxis
            width={48}
            ticks={ticks}
            domain={[0, ticks.at(-1) ?? 0]}
            tickFormatter={count}
            {...AXIS}
          />
          <Tooltip
            isAnimationActive={false}
            cursor={{ fill: 'var(--ink)', fillOpacity: 0.06 }}
            content={({ active, payload, label: place }) => (
              <ChartTooltip
                format={count}
                active={active}
                payload={payload}
                label={`About ${bars[Number(place)]?.label}`}
              />
            )}
          />
          <Bar dataKey="count" name="Markets" fill={dataColor(1)} isAnimationActive={false} />
        </ComposedChart>
      </ResponsiveContainer>
    </ChartFrame>
  );
}
