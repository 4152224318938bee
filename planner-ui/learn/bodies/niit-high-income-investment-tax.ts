import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW } from '../lawFigures.ts';
import { picture } from '../pictures/niit-high-income-investment-tax.ts';

const { ratePct, magiThreshold } = LAW.niit;
const { single, marriedFilingJointly: joint } = magiThreshold;

const investments = 40_000;
const before = joint - 10_000;
const conversion = 30_000;
const taxed = Math.min(investments, before + conversion - joint);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Above an income (MAGI) of ${fmtMoney(single)}, or ${fmtMoney(joint)} on a joint return, investment income is taxed once more. The rate is ${ratePct}%, on top of the usual tax.

It is called the net investment income tax, or NIIT. Most retired people never meet it, or only in the year of a large sale.`,
  },
  {
    type: 'figure',
    image: { src: 'niit-high-income-investment-tax.webp' },
    alt: picture.alt,
    caption: 'Only investments bear it, and only what lies above the limit.',
  },
  {
    type: 'table',
    columns: ['Income', 'Bears the tax', 'Can bring you over the line'],
    rows: [
      ['Interest, dividends and gains', 'yes', 'yes'],
      ['Pay and pensions', 'no', 'yes'],
      ['Withdrawals from a traditional IRA', 'no', 'yes'],
      ['Money converted to a Roth IRA', 'no', 'yes'],
      ['Tax-free withdrawals from a Roth IRA', 'no', 'no'],
    ],
  },
  {
    type: 'formula',
    expression: `extra tax = ${ratePct}% × the smaller of A and B`,
    where: [
      { symbol: 'A', meaning: 'your investment income' },
      { symbol: 'B', meaning: 'the part of your income that lies above the line' },
    ],
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Carla and Ben have an income of ${fmtMoney(before)}, of which ${fmtMoney(investments)} comes from investments. They owe no extra tax.

Then they convert ${fmtMoney(conversion)} to a Roth IRA. That puts them ${fmtMoney(taxed)} over the line, and costs them ${fmtMoney((taxed * ratePct) / 100)} more. The conversion itself did not bear the tax. It pushed their dividends into it.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'This tax is part of the column **Tax** in **Results**. You need not enter anything.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Thinking that all income is taxed again.** Only the part above the line can be, and only if it comes from investments.',
      '**Expecting the line to rise.** Tax brackets grow with prices, and this line does not. Over thirty years, more people cross it.',
    ],
  },
];
