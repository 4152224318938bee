import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };
import { LAW, LAW_YEAR } from '../lawFigures.ts';
import { picture } from '../pictures/small-tax-cliffs.ts';

const { partBStandardMonthly, irmaaTiers } = LAW.medicare;
const [tier] = irmaaTiers;
const yearly = tier
  ? 12 * (tier.partBTotalMonthly - partBStandardMonthly + (tier.partDSurchargeMonthly ?? 0))
  : Number.NaN;
const { years } = figures['rmd-irmaa'];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A cost of a thousand dollars a year rarely changes a plan. Twenty of them can.

So when you meet [a line that costs extra](/learn/tax-cliffs-and-bracket-edges), do not only ask how much. Ask how many times.`,
  },
  {
    type: 'figure',
    image: { src: 'small-tax-cliffs.webp' },
    alt: picture.alt,
    caption: 'Do not only ask how much it is. Ask how often you will pay it.',
  },
  { type: 'heading', text: 'The lowest Medicare surcharge' },
  {
    type: 'table',
    caption: `For one person, at the price of ${LAW_YEAR}`,
    columns: ['How often you pay it', 'What it comes to'],
    rows: [
      ['Once, after selling a house', fmtMoney(yearly)],
      ['Five years, while you convert to a Roth IRA', fmtMoney(5 * yearly)],
      ['Twenty years, because of a large IRA', fmtMoney(20 * yearly)],
    ],
  },
  {
    type: 'prose',
    md: 'The first is the price of a sale. The second may pay for itself, if it keeps you from the third.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `The withdrawals that the law requires from Dana's IRA grow every year, and Medicare looks at them. In 2032 the surcharge is ${fmtMoney(years['2032'].irmaaSurcharge)}, in 2034 it is ${fmtMoney(years['2034'].irmaaSurcharge)}. No single sale is behind it, so it comes back each year. [See Dana's plan](/learn/example-rmd-irmaa).`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Look down the column **MAGI** in **Results**. Does it stay above a line, or touch it once?',
      'Try another way in **Scenarios**, and compare what is left in the end. That counts all the small costs together.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Fighting the one-time cost.** Spreading a sale over years can cost more than the surcharge.',
      '**Shrugging at the yearly one.** It also grows, since Medicare costs more every year.',
    ],
  },
];
