import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/inflation-risk.ts';

const pension = 2_000;
const after = (years: number) => (pct: number) => fmtMoney(pension / (1 + pct / 100) ** years);
const RATES = [2, 3, 4];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Prices rise so slowly that you hardly notice. Over a retirement, they can still take half of what a fixed income buys.

You feel it most late in life, when there is no raise to ask for.`,
  },
  {
    type: 'figure',
    image: { src: 'inflation-risk.webp' },
    alt: picture.alt,
    caption: 'If prices rise by 3% a year.',
  },
  {
    type: 'table',
    caption: `What a fixed pension of ${fmtMoney(pension)} a month buys later, in today's dollars`,
    columns: ['Prices rise by', 'After 10 years', 'After 20 years', 'After 30 years'],
    rows: RATES.map((pct) => [`${pct}% a year`, after(10)(pct), after(20)(pct), after(30)(pct)]),
  },
  { type: 'heading', text: 'Who feels it most' },
  {
    type: 'list',
    items: [
      '**People with a fixed pension.** Social Security rises with prices. [Many pensions do not](/learn/cola-and-inflation-protection).',
      '**People with much money in the bank.** It earns interest, often less than prices rise. Stocks usually keep up over decades, but not in each year.',
      '**People who live long.** Each year takes a little more, and the last years take the most.',
    ],
  },
  {
    type: 'prose',
    md: 'Those with a mortgage gain from it. At a fixed rate, the payment stays the same while prices and incomes rise.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Set **Inflation** in **Assumptions**. Try one point more, and see what is left.',
      'Enter the yearly raise of a pension as **COLA** in **Accounts**. At 0 it stays the same for life.',
      '**Monte Carlo** lets prices vary too.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Feeling safe because nothing moves.** An amount that never changes loses a little every year.',
      '**Counting it twice.** Enter [what you spend today](/learn/todays-dollars-vs-future-dollars). The planner lets it grow.',
    ],
  },
];
