import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/permanent-life-insurance-plan.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Permanent life insurance pays when you die, however old you are. Part of your premium is saved inside the policy, and that part is called its cash value.

Term insurance is the other kind. It runs for some years, costs far less and leaves nothing behind.`,
  },
  {
    type: 'figure',
    image: { src: 'permanent-life-insurance-plan.webp' },
    alt: picture.alt,
    caption: 'Your family gets the second amount, not both.',
  },
  { type: 'heading', text: 'Two numbers, not one sum' },
  {
    type: 'table',
    columns: ['Question', 'Cash value', 'Death benefit'],
    rows: [
      ['What is it?', 'what the policy is worth while you live', 'what is paid when you die'],
      ['Does it grow?', 'slowly at first, faster later', 'usually not at all'],
      ['Is it taxed as income?', 'not while it stays inside', 'no'],
    ],
  },
  {
    type: 'prose',
    md: 'Your family gets the death benefit, not both. The cash value is not paid on top.',
  },
  { type: 'heading', text: 'What it can do in retirement' },
  {
    type: 'list',
    items: [
      'It gives a survivor money in the year when a pension or a benefit ends.',
      'It leaves something to children, even if you spend the rest.',
      'It pays for a funeral or a debt without the sale of a house.',
    ],
  },
  {
    type: 'prose',
    md: 'The price is the premium, year after year. The same money in an IRA might grow to more, or be there when you need it.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Add a **Permanent life** policy in **Insurance**. The yearly statement has every figure you need.',
      "For **Cash value grows by**, a flat rate is a rough guess. The table from the insurer's illustration is better.",
      'The cash value counts in your net worth. The planner neither borrows from it nor gives up the policy.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Planning to live on the cash value.** In this plan it is not there to spend.',
      '**Giving up an old policy too quickly.** Ask first what it would pay, and what tax that would cost.',
    ],
  },
];
