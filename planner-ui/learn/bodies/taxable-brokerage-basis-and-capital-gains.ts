import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/taxable-basis-capital-gains.ts';

const balance = 200_000;
const basis = 120_000;
const sale = 25_000;
const gain = sale * (1 - basis / balance);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `You have already paid tax on the money that you put into a brokerage account. When you sell, that part comes back to you untaxed, and only the gain is taxed.

What you paid is called the cost basis. Your broker keeps a record of it and shows it beside each holding.`,
  },
  {
    type: 'figure',
    image: { src: 'taxable-basis-capital-gains.webp' },
    alt: picture.alt,
    caption: 'Each sale is part your own money, and part gain.',
  },
  { type: 'heading', text: 'How much of a sale is gain' },
  {
    type: 'formula',
    expression: 'taxed gain = sale × (1 − cost basis ÷ balance)',
    note: 'The planner treats the whole account as one. In life, you can choose which shares to sell.',
  },
  {
    type: 'scenario',
    name: 'Ines needs a new roof',
    assumptions: [
      { label: 'Brokerage account', value: fmtMoney(balance) },
      { label: 'Paid for it', value: fmtMoney(basis) },
      { label: 'Sold for the roof', value: fmtMoney(sale) },
      { label: 'Taxed as a gain', value: fmtMoney(gain) },
    ],
    summary: `Taken from a traditional IRA, all ${fmtMoney(sale)} would be taxed, and at the rates for pay.`,
  },
  { type: 'heading', text: 'Three things that change the basis' },
  {
    type: 'list',
    items: [
      'New money that you put in raises it.',
      'So do dividends that are invested again. You paid tax on them in their year.',
      'After a death, it is usually set to the value of that day. The heirs then pay no tax on [what grew before](/learn/step-up-in-basis).',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Enter **Cost basis** with the account, in **Accounts**. Add up the figures on your statement: one sum for the account is enough.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Entering what the account is worth.** The planner then sees no gain, and each sale looks free of tax.',
      '**Holding on for fear of tax.** If a third of a sale is gain, two thirds are not taxed. [The rate on the rest](/learn/ordinary-income-vs-capital-gains) may be low too.',
    ],
  },
];
