import {
  CartesianGrid,
  Line,
  LineChart,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { chartTooltipStyle, dataColor } from '../../charts/chartStyle.ts';
import { PURCHASING_POWER } from './purchasingPower.ts';

const AXIS_LABEL = { fill: 'var(--ink-soft)', fontSize: 'var(--size-small)' };
const AXIS = { axisLine: false, tickLine: false, tick: AXIS_LABEL };

/** Stands in a figure that is one image to screen readers, so no part of it takes the focus. */
export function PurchasingPowerChart() {
  return (
    <ResponsiveContainer>
      <LineChart
        data={[...PURCHASING_POWER]}
        margin={{ top: 8, right: 20, bottom: 16, left: 8 }}
        accessibilityLayer={false}
      >
        <CartesianGrid stroke="var(--line)" strokeDasharray="3 3" />
        <XAxis
          dataKey="year"
          interval={4}
          label={{ value: 'Years from now', position: 'insideBottom', offset: -12, ...AXIS_LABEL }}
          {...AXIS}
        />
        <YAxis tickFormatter={fmtMoneyCompact} width={56} {...AXIS} />
        <Tooltip
          isAnimationActive={false}
          contentStyle={chartTooltipStyle}
          labelFormatter={(year) => `Year ${year}`}
          formatter={(value) => fmtMoney(Number(value))}
        />
        <Line
          dataKey="value"
          name="Buying power"
          stroke={dataColor(1)}
          strokeWidth={3}
          dot={false}
          isAnimationActive={false}
        />
      </LineChart>
    </ResponsiveContainer>
  );
}
