import { claimFactor } from '#engine/socialSecurity/claimingArithmetic.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const shareAt = (years: number) => claimFactor(1960, 7, 15, { years, months: 0 });

/**
 * The age at which both claims have paid the same in total, without inflation and without
 * investing.
 */
function breakEvenAge(early: number, late: number): string {
  const [less, more] = [shareAt(early), shareAt(late)];
  return ((more * late - less * early) / (more - less)).toFixed(1);
}

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Claim early, and you are ahead for years. Claim late, and you catch up one day. The age at which both have paid the same is the break-even age.

It usually lies around 80. Whoever lives longer has gained by waiting.`,
  },
  {
    type: 'table',
    caption:
      'For anybody born in 1960 or later, in steady prices and without interest. The size of the benefit makes no difference.',
    columns: ['Claiming at', 'or at', 'has paid the same by age'],
    rows: [
      ['62', '67', breakEvenAge(62, 67)],
      ['62', '70', breakEvenAge(62, 70)],
      ['67', '70', breakEvenAge(67, 70)],
    ],
  },
  { type: 'heading', text: 'What it is good for' },
  {
    type: 'prose',
    md: 'It puts a number on waiting. If you are seriously ill at 62, a date near 80 tells you much. If your parents lived to 95, it does too.',
  },
  { type: 'heading', text: 'What it leaves out' },
  {
    type: 'list',
    items: [
      '**Your spouse.** After the first death, the larger benefit goes on. For the higher earner, the later of two deaths is what counts.',
      '**The risk of a long life.** Being a little behind at 75 is easy to bear. Running short at 92 is not.',
      '**Your savings.** If you wait, you live on them. What they would have earned moves the break-even age up.',
      '**Taxes**, which can differ a good deal between the two ways.',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'The tab **Break-even** in **Social Security Optimizer** draws the sums for several claim ages. Choose a return, and see how the lines cross later. The tab **In your plan** adds what is missing here.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Comparing it with the average life.** The average includes those who die young. At 65, you have already lived past many of them.',
      '**Treating it as a bet to win.** You insure a house without hoping for a fire.',
    ],
  },
];
