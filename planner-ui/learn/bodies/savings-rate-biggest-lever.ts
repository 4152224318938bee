import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

/** The growth per year, above inflation. */
const GROWTH = 0.04;
/** The savings needed for a withdrawal rate of 4%. */
const YEARS_OF_SPENDING = 25;

function savedIn(years: number, yearly: number, growth: number): string {
  return fmtMoney((yearly * ((1 + growth) ** years - 1)) / growth);
}

function yearsUntilEnough(savedPct: number): string {
  const spentPerSaved = (100 - savedPct) / savedPct;
  const years = Math.log(1 + YEARS_OF_SPENDING * spentPerSaved * GROWTH) / Math.log(1 + GROWTH);
  return `${Math.round(years)}`;
}

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `For the first ten or fifteen years, what you put in is most of what you have. The return on it has little to work with yet.

It is also the part that you decide. Nobody can order a better market.`,
  },
  { type: 'heading', text: 'Ten years, three ways' },
  {
    type: 'table',
    caption: "In today's dollars, with growth counted above inflation",
    columns: ['You save each year', 'It grows by', 'After ten years'],
    rows: [
      [fmtMoney(10_000), '4%', savedIn(10, 10_000, 0.04)],
      [fmtMoney(10_000), '5%', savedIn(10, 10_000, 0.05)],
      [fmtMoney(12_000), '4%', savedIn(10, 12_000, 0.04)],
    ],
  },
  {
    type: 'prose',
    md: 'One point more of return is hard to get, and never certain. The last row gains far more, for about forty dollars a week.',
  },
  { type: 'heading', text: 'Why it counts twice' },
  {
    type: 'prose',
    md: 'If you save more of each paycheck, you also live on less. So the savings grow faster, and they have less to pay for later. That is why the years until you could stop working shrink so quickly:',
  },
  {
    type: 'table',
    caption: `From nothing to ${YEARS_OF_SPENDING} times a year's spending, with 4% growth above inflation`,
    columns: ['Share of pay saved, after tax', 'Years it takes'],
    rows: [10, 20, 30, 40, 50].map((pct) => [`${pct}%`, yearsUntilEnough(pct)]),
  },
  {
    type: 'prose',
    md: 'These are averages without Social Security, which brings the end nearer. Later in life the balance turns. With large savings, one bad year in the markets can outweigh all that you put in.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: '**Results** shows your **average savings rate** under **Path to financial independence**. To see what a higher one does, raise an **Annual contribution** in **Accounts**, and lower your spending by as much.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Saving the same amount for years.** When your pay rises and your savings do not, the share shrinks. [Dana raises both](/learn/example-salary-growth-escalation).',
      '**Giving up because the goal is far.** From 10% to 15% is a larger step than from 40% to 45%.',
    ],
  },
];
