import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const savings = 500_000;
const spending = 30_000;
const badYearsFirst = [-18, -12, -5, 2, 5, 7, 9, 12, 15, 20];
const badYearsLast = badYearsFirst.toReversed();

/** The savings that are left after the given years. Each year begins with a withdrawal. */
const leftAfter = (returns: readonly number[], withdrawal: number) =>
  returns.reduce((left, pct) => (left - withdrawal) * (1 + pct / 100), savings);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `When you sell investments to live on, a bad market takes more from you than its loss. What you sold at a low price is no longer there when prices rise again.

That is why the first ten years of retirement matter so much. It is called sequence risk.`,
  },
  {
    type: 'figure',
    image: { src: 'sequence-returns-risk.webp' },
    alt: 'Two lines begin at the same savings. With the bad years first, the money runs out. With the same years in the opposite order, much is left.',
    caption: 'The same years, in two orders.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Anna and Walter each retire with ${fmtMoney(savings)} and take out ${fmtMoney(spending)} a year. Both go through the same ten years in the market. Anna has the bad ones first, Walter has them last.`,
  },
  {
    type: 'table',
    caption: 'What is left after ten years',
    columns: ['What they do', 'Anna, bad years first', 'Walter, bad years last'],
    rows: [
      [
        'They live on their savings',
        fmtMoney(leftAfter(badYearsFirst, spending)),
        fmtMoney(leftAfter(badYearsLast, spending)),
      ],
      [
        'They take nothing out',
        fmtMoney(leftAfter(badYearsFirst, 0)),
        fmtMoney(leftAfter(badYearsLast, 0)),
      ],
    ],
  },
  {
    type: 'prose',
    md: 'Without withdrawals, the order makes no difference at all. So this risk begins when you stop working.',
  },
  { type: 'heading', text: 'What softens it' },
  {
    type: 'list',
    items: [
      'Income that comes in any market, such as Social Security or a pension.',
      'Spending that can [shrink for a while](/learn/dynamic-spending-guardrails).',
      'Some money that does not fall with stocks. It also grows less in good years.',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Open **Monte Carlo** and choose **Stress test** under **Kind of markets**. It puts a loss of 25% into the first year.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Trusting the average.** Anna and Walter had the same one.',
      '**Selling everything after a fall.** That makes the loss final.',
    ],
  },
];
