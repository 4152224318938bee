import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { EndLabel } from '../../charts/EndLabel.tsx';
import { NamedYear } from './NamedYear.tsx';
import { BALANCE_CATEGORIES } from './resultsRows.ts';
import { type ChartRow, YearlyMoneyChart } from './YearlyMoneyChart.tsx';

interface SavingsChartProps {
  readonly view: PlanProjection;
  readonly rows: readonly ChartRow[];
  readonly dollarLabel: string;
}

/** Shows what is left at the end of each year, by kind of account. */
export function SavingsChart({ view, rows, dollarLabel }: SavingsChartProps) {
  const last = rows.at(-1);
  const left = BALANCE_CATEGORIES.reduce((sum, { key }) => sum + (last?.[key] ?? 0), 0);
  return (
    <YearlyMoneyChart
      kind="areas"
      title={`Balances by account type, year by year, in ${dollarLabel}`}
      rows={rows}
      series={BALANCE_CATEGORIES}
      height={208}
    >
      <NamedYear view={view} />
      {last && <EndLabel at={left} value={fmtMoneyCompact(left)} lines={[`in ${last.year}`]} />}
    </YearlyMoneyChart>
  );
}
