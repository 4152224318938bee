import { HISTORICAL_YEARS } from '#engine/markets/historicalYears.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/historical-vs-random-return-models.ts';

const firstYear = HISTORICAL_YEARS[0]?.year ?? Number.NaN;
const SPAN = 30;
const separateSpans = Math.floor(HISTORICAL_YEARS.length / SPAN);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `There are two places to look for bad markets. One is the past, where they really happened. The other is chance, which can also make up those that have not happened yet.

The planner can do both. If your plan holds up in either, you can trust it more.`,
  },
  {
    type: 'figure',
    image: { src: 'historical-vs-random-return-models.webp' },
    alt: picture.alt,
    caption: 'What one of them misses, another shows.',
  },
  { type: 'heading', text: 'The past is short' },
  {
    type: 'prose',
    md: `The records begin in ${firstYear}. That sounds long, but a retirement can take ${SPAN} years. Only ${separateSpans} such stretches fit in without sharing years. And they are the story of one country, which did very well.`,
  },
  {
    type: 'prose',
    md: 'History and chance both keep the average return that you entered. They differ in how the years swing around it.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Choose under **Kind of markets** in **Monte Carlo**. The rate at the top of the window always means smooth randomness.',
      'Press **Replay** under **Had history repeated itself**. You see the hardest stretches by their years.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Choosing the kind that gives the best rate.** The one that worries you has more to tell.',
      '**Waiting for history to repeat itself.** The next crash will have another cause, and another length.',
    ],
  },
];
