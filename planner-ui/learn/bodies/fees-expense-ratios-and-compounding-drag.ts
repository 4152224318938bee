import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/fees-compounding-drag.ts';

const start = 100_000;
const years = 30;
const valueAfter = (feePct: number) => start * (1 + (6 - feePct) / 100) ** years;
const costOf = (feePct: number) => [
  `${feePct}%`,
  fmtMoney(valueAfter(feePct)),
  fmtMoney(valueAfter(0) - valueAfter(feePct)),
];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A fee is taken from the whole balance every year, in good years and bad. What it takes can no longer grow for you, and that part adds up to more than the fee itself.

No bill arrives. The fee is taken off before you see the return.`,
  },
  {
    type: 'figure',
    image: { src: 'fees-compounding-drag.webp' },
    alt: picture.alt,
    caption: 'Growing by 6% a year before the fee.',
  },
  { type: 'heading', text: 'What it comes to' },
  {
    type: 'table',
    caption: `${fmtMoney(start)} left alone for ${years} years, growing by 6% before fees`,
    columns: ['Fee a year', 'You end with', 'The fee cost you'],
    rows: [0.1, 0.5, 1, 1.5].map(costOf),
  },
  { type: 'heading', text: 'Where fees hide' },
  {
    type: 'list',
    items: [
      '**In each fund.** Its papers call the yearly fee the expense ratio.',
      '**With an adviser.** Often a share of what they look after, on top of the funds.',
      '**In a 401(k).** Some plans charge for running the account.',
      '**In insurance.** Annuities with investments inside can have several fees at once.',
    ],
  },
  { type: 'heading', text: 'When a fee is worth it' },
  {
    type: 'prose',
    md: 'Advice that keeps you from selling in a panic can be worth years of fees. So can help with a difficult tax question. Ask what you pay in dollars a year, and what you get for it. Between two funds that hold the same shares, the more expensive one has nothing to offer.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'There is no field for fees. Take them off **Expected return** in **Accounts**: a fund that may earn 6% and costs 1% is entered as 5%. To see what a cheaper fund would change, enter the higher return and watch **Results**.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Comparing fees with the balance.** One percent of your savings may be a fifth of what they earn.',
      '**Selling at once.** In a brokerage account, leaving an expensive fund can mean tax on its gain.',
    ],
  },
];
