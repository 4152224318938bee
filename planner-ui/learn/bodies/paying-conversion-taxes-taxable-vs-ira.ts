import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };
import { picture } from '../pictures/conversion-tax-source.ts';

const converting = figures['bracket-fill-roth'];
const { '2028': year } = converting.years;
const { '2028': yearWithout } = converting.variants['without-conversions'].years;

const amount = 50_000;
const RATE = 0.22;
const tax = amount * RATE;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `If cash or a brokerage account pays the tax, the conversion stays whole. All that leaves the traditional IRA arrives in the Roth IRA and goes on growing there.

If the IRA has to pay, it must give up more than the tax. The money for the tax is taxed as well.`,
  },
  {
    type: 'figure',
    image: { src: 'conversion-tax-source.webp' },
    alt: picture.alt,
    caption: 'At a tax rate of 22%.',
  },
  { type: 'heading', text: `Converting ${fmtMoney(amount)} at a rate of 22%` },
  {
    type: 'table',
    columns: ['Tax paid from', 'Leaves the IRA', 'Reaches the Roth IRA', 'Tax in all'],
    rows: [
      ['Cash', fmtMoney(amount), fmtMoney(amount), fmtMoney(tax)],
      [
        'The IRA',
        fmtMoney(amount + tax / (1 - RATE)),
        fmtMoney(amount),
        fmtMoney(tax / (1 - RATE)),
      ],
      ['What is converted', fmtMoney(amount), fmtMoney(amount - tax), fmtMoney(tax)],
    ],
  },
  {
    type: 'prose',
    md: `The last row is what happens when you let the bank withhold the tax. Less arrives, and before 59½ the part withheld usually costs 10% more, since it counts as an early withdrawal.

Paying from a brokerage account has a price too. You may have to sell at a gain, and that money is gone from where you can reach it.`,
  },
  { type: 'heading', text: 'When it must come from the IRA' },
  {
    type: 'prose',
    md: `[Morgan and Riley](/learn/example-bracket-fill-roth) have almost no other savings. In 2028 they convert ${fmtMoney(year.rothConversion)}, and tax takes ${fmtMoney(year.taxAndPenalties)}. They withdraw ${fmtMoney(year.withdrawals)} that year to live and to pay it. Without conversions, ${fmtMoney(yearWithout.withdrawals)} would have been enough.

Even so, a conversion can gain something if the later tax rate is clearly higher. With equal rates it gains nothing.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'The planner pays the tax like any other cost of the year, by the **Withdrawal order** in **Strategy**. In the usual order, cash and brokerage accounts come first. Open a year in **Results** to see which accounts paid.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Emptying the reserve.** Cash that pays the tax cannot pay for a new furnace.',
      '**Waiting for April.** A large conversion can call for tax payments during the year.',
    ],
  },
];
