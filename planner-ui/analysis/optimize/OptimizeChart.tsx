import { dataColor } from '../../charts/chartStyle.ts';
import { CardPart } from '../../kit/Card.tsx';
import { YearlyMoneyChart } from '../results/YearlyMoneyChart.tsx';
import type { OptimizeView } from './optimizeView.ts';

const HEIGHT = 200;

/**
 * Shows the conversions of the displayed schedule by year, or those of the solver's schedule if
 * `showRecommendedBars` is false.
 */
export function OptimizeChart({
  chartRows,
  showRecommendedBars,
}: Pick<OptimizeView, 'chartRows' | 'showRecommendedBars'>) {
  const title = showRecommendedBars ? 'Move to Roth each year' : 'What the solver would convert';
  const series = showRecommendedBars
    ? { key: 'cleaned', label: 'To Roth', color: dataColor(3) }
    : { key: 'requested', label: 'Asked for', color: dataColor('muted') };
  const hasAmount = (row: (typeof chartRows)[number]) =>
    (showRecommendedBars ? row.cleaned : row.requested) > 0;
  const rows = chartRows
    .slice(chartRows.findIndex(hasAmount), chartRows.findLastIndex(hasAmount) + 1)
    .map((row) => ({ ...row }));
  return (
    <CardPart title={title} note="in each year’s own dollars">
      <YearlyMoneyChart title={title} kind="bars" height={HEIGHT} rows={rows} series={[series]} />
    </CardPart>
  );
}
