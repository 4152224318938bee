import { onFirstUse } from './onFirstUse.ts';

const format = onFirstUse(
  () =>
    new Intl.NumberFormat('en-US', {
      style: 'currency',
      currency: 'USD',
      maximumFractionDigits: 0,
    }),
);

/** An amount as a sentence writes it: "$12,500". */
export function wholeDollars(amount: number): string {
  return format().format(amount);
}
