import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/three-big-questions.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Every retirement plan answers three questions. How much will you spend, how long does the money have to last, and what happens if markets do badly?

If you have an honest answer to each, most of your plan is done. Taxes, accounts and benefits come after that.`,
  },
  {
    type: 'figure',
    image: { src: 'three-big-questions.webp' },
    alt: picture.alt,
    caption: 'Taxes, accounts and benefits come after these.',
  },
  { type: 'heading', text: 'How much will you spend?' },
  {
    type: 'prose',
    md: 'This matters most, and you know more about it than anybody. Look at what left your bank account last year. Take away what ends with work, such as saving for retirement. Add what begins, such as paying for your own health insurance.',
  },
  { type: 'heading', text: 'For how long?' },
  {
    type: 'prose',
    md: 'Nobody knows. A plan that ends at the average age is too short for half of all people. That is why most plans run to 90 or 95. For a couple, the question is how long the one who lives longer will need the money.',
  },
  { type: 'heading', text: 'What if markets do badly?' },
  {
    type: 'prose',
    md: 'Some years will be bad. They hurt most at the start of retirement, when you begin to sell. What helps is income that does not depend on markets, and spending that can shrink for a while.',
  },
  { type: 'heading', text: 'How they fit together' },
  {
    type: 'table',
    columns: ['If you', 'you gain', 'and it costs you'],
    rows: [
      ['spend less', 'years and safety', 'some of what you hoped to do'],
      ['work longer', 'savings, and fewer years to pay for', 'time'],
      ['take more risk', 'perhaps more money', 'some certainty that it lasts'],
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Enter what you spend in **Spending**.',
      'Set the age to which the plan should last in **Household**, with each person.',
      'Open **Results** for an answer with steady markets. The bar at the top also shows in how many varied markets the money lasts.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Starting with the investments.** What you spend usually changes a plan more than what you invest in.',
      '**Planning for the average.** Half of all lives are longer, and half of all markets are worse.',
    ],
  },
];
