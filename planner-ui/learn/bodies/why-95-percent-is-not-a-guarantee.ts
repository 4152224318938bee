import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/why-95-not-guarantee.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A rate of 95% means that the money lasted in 95 of 100 markets that a computer made up. You will live in one market, and nobody has seen it yet.

It is still a very good rate. It just answers a smaller question than it seems to.`,
  },
  { type: 'heading', text: 'What the rate knows, and what it does not' },
  {
    type: 'figure',
    image: { src: 'why-95-not-guarantee.webp' },
    alt: picture.alt,
    caption: 'The rate is only as good as what you entered.',
  },
  {
    type: 'prose',
    md: 'Many plans change for reasons in the second column. A child needs help, a roof leaks, or a marriage ends. No market model has a line for that.',
  },
  { type: 'heading', text: 'And if you are among the five?' },
  {
    type: 'prose',
    md: 'Money does not run out overnight. You would see it coming for years. You could spend less, move to a smaller home or go back to some work. The simulation does none of this. It goes on spending to the last dollar.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'In **Monte Carlo**, open the settings under **Kind of markets**. There you can let life spans vary, and let some people need long-term care.',
      'Further down, press **Replay**. You see how your plan would have done in the hardest stretches of history.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Chasing the last points.** Getting from 95% to 99% can mean years of spending less than you could.',
      '**Running it once.** A rate is right for the day on which you look. Check it again each year.',
    ],
  },
];
