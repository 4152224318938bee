import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/cola-inflation-protection.ts';

const LEVEL = 24_000;
const RISING = 18_000;
const worthAfter = (years: number) => [
  years === 0 ? 'Now' : `In ${years} years`,
  fmtMoney(LEVEL / 1.03 ** years),
  fmtMoney(RISING),
];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `An income that stays the same buys less each year. After 25 years of ordinary inflation, about half of it is gone, though every payment arrived.

The yearly increase that prevents this is called a COLA, a cost-of-living adjustment. Ask of each income that you count on whether it has one.`,
  },
  {
    type: 'figure',
    image: { src: 'cola-inflation-protection.webp' },
    alt: picture.alt,
    caption: 'If prices rise by 3% a year.',
  },
  { type: 'heading', text: 'Which income rises?' },
  {
    type: 'table',
    columns: ['Income', 'With prices?'],
    rows: [
      ['Social Security', 'Yes, each year'],
      ['TIPS, which are government bonds', 'Yes'],
      ['Pensions of public employers', 'Often, sometimes only in part'],
      ['Pensions of companies', 'Seldom'],
      ['Annuities', 'Not unless you paid for it'],
    ],
  },
  { type: 'heading', text: 'Two offers' },
  {
    type: 'table',
    caption: "What a year's payments buy, in today's dollars, if prices rise 3% a year",
    columns: ['', 'Stays the same', 'Rises with prices'],
    rows: [0, 10, 20, 30].map(worthAfter),
  },
  { type: 'heading', text: 'What to do about it' },
  {
    type: 'prose',
    md: 'You need not avoid a level pension. It is worth most in the first years, when many people spend most. But something else must grow to fill the gap: savings that you leave invested, or a larger Social Security benefit because you claimed later.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Each pension and annuity in **Accounts** has a field **COLA**. 0 means that the payment never rises.',
      '**Social Security COLA** in **Assumptions** follows inflation unless you set a rate.',
      'In **Results**, the dollars of the first year show a level pension shrinking. **Nominal $** hides it.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Comparing first payments.** In the table, the smaller one buys more after ten years.',
      '**Counting on a capped increase.** "Up to 2%" helps little when prices rise by 6%.',
    ],
  },
];
