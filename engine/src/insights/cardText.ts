import { wholeDollars } from '../foundation/wholeDollars.ts';

// Sentences on cards write dollars with `wholeDollars`, and counts and years without separators.

/** Whole dollars. Amounts below a dollar have cents, because "$0" would look like nothing. */
export function formatEvidenceUsd(amount: number): string {
  return amount > 0 && amount < 1 ? `$${amount.toFixed(2)}` : wholeDollars(amount);
}

const percent = new Intl.NumberFormat('en-US', { maximumFractionDigits: 2 });

/** "89.6%", from 89.6. */
export function formatEvidencePercent(pct: number): string {
  return `${percent.format(pct)}%`;
}

/** "67", or "66 and 4 months", for use after the word "age". */
export function formatEvidenceAge(totalMonths: number): string {
  const [years, months] = [Math.floor(totalMonths / 12), totalMonths % 12];
  if (months === 0) return String(years);
  return `${years} and ${months} ${months === 1 ? 'month' : 'months'}`;
}
