import { fmtMoney } from '#report-model/moneyFormats.ts';

export type MetricUnit = 'currency' | 'percent' | 'year' | 'count';

const MISSING_FIGURE = '—';

/**
 * Formats a figure, or the difference between the figures of two plans. Only differences in years
 * get a plus sign.
 */
export function formatTradeoffMetricValue(
  value: number | null,
  unit: MetricUnit,
  role: 'side' | 'delta' = 'side',
): string {
  if (value === null) return MISSING_FIGURE;
  switch (unit) {
    case 'currency':
      return fmtMoney(value);
    case 'percent':
      return percent.format(value);
    case 'year':
      return role === 'delta' ? signedYears(Math.trunc(value)) : String(Math.trunc(value));
    case 'count':
      return String(Math.trunc(value));
  }
}

const percent = new Intl.NumberFormat('en-US', {
  style: 'percent',
  maximumFractionDigits: 1,
  signDisplay: 'negative',
});

function signedYears(years: number): string {
  if (years === 0) return '0';
  return `${years > 0 ? '+' : '−'}${Math.abs(years)}`;
}

/** A plain number, such as a rate of tax. */
export function formatScalar(value: number | null): string {
  return value === null ? MISSING_FIGURE : scalar.format(value);
}

const scalar = new Intl.NumberFormat('en-US', { maximumFractionDigits: 2 });
