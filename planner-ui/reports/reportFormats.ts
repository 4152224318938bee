import { fmtMoney } from '#report-model/moneyFormats.ts';

/** A change. Nothing has no sign. */
export const fmtSignedMoney = (amount: number): string => withPlus(amount, fmtMoney(amount));

export const fmtSignedYears = (years: number): string =>
  `${withPlus(years, String(years))} year(s)`;

const withPlus = (value: number, text: string) => (value > 0 ? `+${text}` : text);

export const fmtPct = (percent: number, digits = 1): string => `${percent.toFixed(digits)}%`;

/** "January 5, 2026", where the reader is. What is no date stays as it is written. */
export function dateLabel(iso: string): string {
  const date = new Date(iso);
  if (Number.isNaN(date.getTime())) return iso;
  return date.toLocaleDateString('en-US', { year: 'numeric', month: 'long', day: 'numeric' });
}
