import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/optimizer-thinks-roth-conversions.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `It does what a patient person with a fast calculator would do. It writes down many ways to convert, works out your whole life with each, and compares how they end.

Your own plan takes part in the comparison. If nothing beats it clearly, the optimizer says so.`,
  },
  {
    type: 'figure',
    image: { src: 'optimizer-thinks-roth-conversions.webp' },
    alt: picture.alt,
    caption: 'Your own plan is one of those it compares.',
  },
  { type: 'heading', text: 'The steps' },
  {
    type: 'list',
    ordered: true,
    items: [
      '**Simple plans.** Fill a tax bracket each year, or only in certain years, or stay below a Medicare limit.',
      '**A calculated one.** A solver looks for the best amount in each year, with simplified rules.',
      '**The test.** Each plan goes through the full projection, with all taxes, premiums and benefits.',
      '**The choice.** Plans under which your money runs out sooner, or you spend or give less, are thrown away. The best of the rest wins.',
    ],
  },
  { type: 'heading', text: 'What does "best" mean?' },
  { type: 'prose', md: 'You decide. Open **What to aim for** and choose an **Aim**:' },
  {
    type: 'table',
    columns: ['Aim', 'Suits you if'],
    rows: [
      ['Maximize after-tax estate', 'you want to leave as much as possible'],
      ['Maximize spending durability', 'you fear that the money runs out'],
      ['Minimize lifetime tax', 'you want to pay little tax, and leave no less'],
      ['Protect survivor liquidity', 'one of you may live long alone'],
    ],
  },
  { type: 'heading', text: 'What it does not know' },
  {
    type: 'list',
    items: [
      '**The future.** It assumes steady markets and the tax law of today.',
      '**You.** A plan that is slightly better on paper may be a nuisance to carry out for twenty years.',
      '**What you left out.** An inheritance that you expect can change the answer.',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Open **Roth & Tax Optimizer**. **Why this recommendation?** lists what was tried, with the gain or loss of each. **Apply** writes the amounts into **Strategy**, where you can change them. Run it again each year: a plan for 2045 is only a sketch.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Following it to the dollar.** Amounts near the best one do nearly as well.',
      '**Acting on a tiny gain.** If thirty years of conversions gain you little, doing nothing is a fine choice.',
    ],
  },
];
