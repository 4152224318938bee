import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/planner-overview.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `The planner takes your life as it is and works out each year, up to the last. It tells you whether the money lasts, what you may spend, and what a decision would change.

You enter what you have, earn and spend. The planner adds what the law makes of it: taxes, Social Security, Medicare and the withdrawals that are required.`,
  },
  {
    type: 'figure',
    image: { src: 'planner-overview.webp' },
    alt: picture.alt,
    caption: 'Change an entry, and the answer follows at once.',
  },
  { type: 'heading', text: 'Three kinds of pages' },
  {
    type: 'table',
    columns: ['Pages', 'What you do there', 'Begin with'],
    rows: [
      ['Enter', 'Tell the planner about people, accounts, income and spending.', '**Household**'],
      [
        'Optimize',
        'Ask for a better way: when to claim, what to convert, how much to spend.',
        '**Insights**, which reads your plan and says what may be worth a look',
      ],
      [
        'Explore',
        'Read the results, try other choices, and see how the plan holds up in bad markets.',
        '**Results**',
      ],
    ],
  },
  { type: 'heading', text: 'Your first plan' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Enter the people and their ages in **Household**.',
      'Add your accounts and your income. Round figures are enough at first.',
      'Say in **Spending** what you spend in a year.',
      'Open **Results**. The sentence at the top answers the main question.',
    ],
  },
  {
    type: 'prose',
    md: 'Every change is kept, and every result follows it at once. If you would rather look around first, open [an example](/examples): it is a whole plan, and nothing you do there can break it.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Waiting for exact figures.** A rough plan today shows which figures are worth looking up.',
      '**Reading one number as a forecast.** A plan shows what follows from what you entered. Change it, and watch what moves.',
    ],
  },
];
