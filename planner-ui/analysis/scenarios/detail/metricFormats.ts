import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { countOf } from '../../../explain/countOf.ts';

/** What the figures of a row measure. A `depletionYear` of null means that the money lasts. */
export type MetricFormat = 'money' | 'percent' | 'year' | 'depletionYear' | 'number';

export function formatMetricValue(value: number | null, format: MetricFormat): string {
  if (value === null) return format === 'depletionYear' ? 'never' : '—';
  switch (format) {
    case 'money':
      return fmtMoneyCompact(value);
    case 'percent':
      return `${percentPoints(value)}%`;
    case 'year':
    case 'depletionYear':
      return String(Math.round(value));
    case 'number':
      return tenths.format(value);
  }
}

/** Formats the proposal's difference to the baseline. One that rounds to zero has no sign. */
export function formatScenarioDelta(delta: number | null, format: MetricFormat): string {
  if (delta === null) return '—';
  const size = sizeText(Math.abs(delta), format);
  if (size === sizeText(0, format)) return size;
  return `${delta > 0 ? '+' : '−'}${size}`;
}

function sizeText(size: number, format: MetricFormat): string {
  switch (format) {
    case 'money':
      return fmtMoneyCompact(size);
    case 'percent':
      return `${percentPoints(size)} pp`;
    case 'year':
    case 'depletionYear': {
      const years = Math.round(size);
      return years === 0 ? '0' : countOf(years, 'year');
    }
    case 'number':
      return tenths.format(size);
  }
}

const percentPoints = (share: number): string => (share * 100).toFixed(1);

const tenths = new Intl.NumberFormat('en-US', { maximumFractionDigits: 1 });
