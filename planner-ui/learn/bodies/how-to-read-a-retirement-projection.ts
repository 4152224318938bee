import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };

const { moneyLasts, endYear } = figures['under-saved-single'];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Start with one question: is there money in every year, up to the last? Everything else in a projection explains that answer.

Do not read it as a forecast. It shows what follows from what you entered, if markets grow evenly.`,
  },
  {
    type: 'figure',
    image: { src: 'projection-flow.webp' },
    alt: 'Pay, benefits and withdrawals flow into a year. Spending, taxes and savings flow out of it. What is left in the savings begins the next year.',
    caption: 'One year after the other.',
  },
  { type: 'heading', text: 'Look at the shape of the savings' },
  {
    type: 'table',
    columns: ['The savings', 'What it often means'],
    rows: [
      ['grow to the end', 'You could spend more, give more or stop working sooner.'],
      ['grow, then shrink slowly', 'They do what savings are for.'],
      ['shrink fast at first', 'You live on them until a benefit or a pension begins.'],
      ['reach zero early', 'Something has to change, and there is time for it.'],
    ],
  },
  { type: 'heading', text: 'Then look at single years' },
  {
    type: 'prose',
    md: 'A sudden step has a reason: a house sold, a benefit claimed, a partner lost. Find the first year that surprises you. Later ones often follow from it.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Jordan's plan runs to ${endYear}, and the money lasts ${moneyLasts}. That does not mean that Jordan has nothing from then on. Social Security goes on. It is just not enough for the life that the plan describes. [See the plan](/learn/example-under-saved-single).`,
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Admiring the last balance.** In [future dollars](/learn/todays-dollars-vs-future-dollars) it always looks large.',
      '**Counting the house.** It is part of your net worth, but it pays for no groceries.',
      '**Stopping at steady markets.** Look at the [success rate](/learn/understanding-monte-carlo-success-rate) too.',
    ],
  },
];
