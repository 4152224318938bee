import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const left = 400_000;
const HEIR_TAX = 0.25;
const net = fmtMoney(left * (1 - HEIR_TAX));

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `The after-tax estate is what your heirs can spend, not what your statements will show. The planner takes all that is left in the last year and subtracts the income tax of the heirs.

Without that step, a conversion would always look bad. You would see the tax that you paid, and not the tax that they are spared.`,
  },
  {
    type: 'formula',
    expression: 'after-tax estate = what is left − gifts to charity − tax of the heirs',
    basis: 'nominal',
  },
  { type: 'heading', text: `What heirs keep of ${fmtMoney(left)}` },
  {
    type: 'table',
    caption: 'With an heir tax rate of 25%',
    columns: ['Left in', 'To a child', 'To a spouse'],
    rows: [
      ['Traditional IRA', net, fmtMoney(left)],
      ['Roth IRA', fmtMoney(left), fmtMoney(left)],
      ['Brokerage account', fmtMoney(left), fmtMoney(left)],
      ['Health savings account', net, fmtMoney(left)],
    ],
  },
  {
    type: 'prose',
    md: 'A spouse can take over the accounts, so nothing is due at once. Children pay no tax on what a brokerage account gained in your lifetime.',
  },
  { type: 'heading', text: 'The rate that decides' },
  {
    type: 'prose',
    md: 'Heirs usually have to empty an IRA within ten years, often while they earn most. A daughter with a good salary may pay 32% on it, a son who studies 12%. The higher you set the rate, the more conversions the optimizer will find worth making.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Set the **Heir tax rate** in **Assumptions**. [More on choosing it](/learn/assumption-heir-tax-rate).',
      'Choose with each account in **Accounts** who receives it, under **Estate beneficiary**.',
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
