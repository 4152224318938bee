import { buildLadder } from '#engine/income/bondLadder.ts';
import { REAL_YIELD_CURVE_2026 } from '#engine/params/planningFigures.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const income = 20_000;
const costOf = (payoutYears: number) => {
  const { totalCost } = buildLadder({
    annualRealIncome: income,
    firstPayoutOffset: 1,
    payoutYears,
    curve: REAL_YIELD_CURVE_2026,
  });
  return [
    `${payoutYears}`,
    fmtMoney(income * payoutYears),
    fmtMoney(Math.round(totalCost / 1_000) * 1_000),
  ];
};

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `TIPS are bonds of the US government whose value rises with prices. If you buy one for each coming year, every year one of them falls due and pays for that year. That row of bonds is called a ladder.

The income buys the same in its last year as in its first. You know it on the day you buy.`,
  },
  { type: 'heading', text: 'What it costs' },
  {
    type: 'table',
    caption: `For ${fmtMoney(income)} a year in today's dollars, at the yields of ${REAL_YIELD_CURVE_2026.asOfIso.slice(0, 4)}`,
    columns: ['Years', 'You receive in all', 'You pay now, about'],
    rows: [5, 10, 20, 30].map(costOf),
  },
  { type: 'heading', text: 'What people use it for' },
  {
    type: 'list',
    items: [
      '**A bridge.** It pays for the years until Social Security begins, so that [you can claim later](/learn/social-security-bridge).',
      '**A floor.** It covers the essentials for twenty or thirty years.',
    ],
  },
  { type: 'heading', text: 'What it cannot do' },
  {
    type: 'list',
    items: [
      '**It ends.** After the last bond there is nothing left. An annuity goes on for as long as you live.',
      '**It cannot grow.** The money misses every good year of the markets, as well as every bad one.',
      '**It is taxed early.** Outside an IRA, you owe federal tax each year on the rise in value, though you receive it later. States do not tax it.',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Open **Income floor** and choose **+ TIPS ladder**.',
      'Enter the income, and its first and last year.',
      'Select **Purchase in the plan** if you do not own it yet, and say which account pays.',
    ],
  },
  {
    type: 'prose',
    md: 'The **Buy-list** names the bonds. Prices change every day, so ask for a quote before you act.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Selling early.** The price of a bond moves until it falls due. Only those who wait get what was promised.',
    ],
  },
];
