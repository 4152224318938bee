import { lazy, type ReactNode, Suspense } from 'react';
import { frameH } from '../../charts/chartStyle.ts';

// Few articles have a chart, and none should wait for the charting library.
const PurchasingPowerChart = lazy(async () => ({
  default: (await import('./PurchasingPowerChart.tsx')).PurchasingPowerChart,
}));

const CHART_HEIGHT = 280;

/** Renders the chart with the given id. Null if there is none. */
export function renderLearnChart(chartId: string): ReactNode {
  if (chartId !== 'purchasing-power') return null;
  return (
    <div style={frameH(CHART_HEIGHT)}>
      <Suspense>
        <PurchasingPowerChart />
      </Suspense>
    </div>
  );
}
