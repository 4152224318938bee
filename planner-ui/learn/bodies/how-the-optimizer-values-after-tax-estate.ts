import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/after-tax-estate-value.ts';

const BALANCE = 100_000;
const TAX_NOW_PCT = 22;
const after = (taxPct: number) => fmtMoney(BALANCE * (1 - taxPct / 100));

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `The after-tax estate is what your heirs can spend, not what your statements will show. The planner takes all that is left in the last year and subtracts the income tax of the heirs.

Without that step, a conversion would always look bad. You would see the tax that you paid, and not the tax that they are spared.`,
  },
  {
    type: 'figure',
    image: { src: 'after-tax-estate-value.webp' },
    alt: picture.alt,
    caption: 'The optimizer compares plans by what your heirs can spend.',
  },
  {
    type: 'formula',
    expression: 'after-tax estate = what is left − gifts to charity − tax of the heirs',
    basis: 'nominal',
  },
  { type: 'heading', text: 'The rate that decides' },
  {
    type: 'table',
    caption: `What heirs keep of ${fmtMoney(BALANCE)}. You would pay ${TAX_NOW_PCT}% on a conversion, out of the money itself.`,
    columns: ['Your heir pays', 'Left in the IRA', 'Converted'],
    rows: [12, TAX_NOW_PCT, 32].map((heirPct) => [
      `${heirPct}%`,
      after(heirPct),
      after(TAX_NOW_PCT),
    ]),
  },
  {
    type: 'prose',
    md: 'A son who studies may pay 12%, a daughter with a good salary 32%. So the same conversion is a loss for one family and a gain for another. The higher you set the rate, the more conversions the optimizer will find worth making.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Set the **Heir tax rate** in **Assumptions**. [More on choosing it](/learn/assumption-heir-tax-rate).',
      'Choose with each account in **Accounts** who receives it, under **Estate beneficiary**. [It matters for the tax](/learn/after-tax-estate).',
      'The optimizer shows the result as **Left to heirs, after tax**, in the dollars of the last year. By then, prices have risen.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Optimizing for heirs by accident.** It is where the optimizer begins. If you would rather be safe yourself, choose another **Aim**.',
      '**Forgetting charity.** It pays no tax on an IRA. What you mean to give needs no conversion.',
    ],
  },
];
