import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../../articleTypes.ts';

interface Outcome {
  readonly moneyLasts: string;
  readonly lifetimeTax: number;
  readonly afterTaxEstateToday: number;
}

/** Compares the results of several plans, which are given by name. */
export function outcomeTable(plans: Readonly<Record<string, Outcome>>): ArticleBlock {
  return {
    type: 'table',
    columns: ['Plan', 'Money lasts', 'Lifetime tax', 'Left to heirs'],
    rows: Object.entries(plans).map(([name, outcome]) => [
      name,
      outcome.moneyLasts,
      fmtMoney(outcome.lifetimeTax),
      fmtMoney(outcome.afterTaxEstateToday),
    ]),
    caption:
      'With steady markets. The tax is the sum of all years in their own dollars, with penalties. What is left is in 2026 dollars, after the tax of the heirs.',
  };
}
