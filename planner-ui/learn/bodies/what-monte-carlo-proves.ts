import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/monte-carlo-does-not-prove.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A simulation tells you which of two plans is sturdier. It does not tell you what will happen.

Think of a crash test. It shows that one car protects you better than another, and says nothing about whether you will have an accident.`,
  },
  {
    type: 'figure',
    image: { src: 'monte-carlo-does-not-prove.webp' },
    alt: picture.alt,
    caption: 'It compares plans. It does not see the future.',
  },
  { type: 'heading', text: 'Why two programs disagree' },
  {
    type: 'prose',
    md: 'You may see 88% here and 79% elsewhere, for the same household. Neither has to be wrong. They expect other returns, let markets swing more or less, or count taxes in another way. Compare rates only if they come from the same program.',
  },
  { type: 'heading', text: 'Comparing in the same markets' },
  {
    type: 'prose',
    md: 'Each time the planner runs, it goes through the same thousand markets. If the rate moves after a change, your change moved it, and not chance.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      '**Scenarios** puts the plan and a variant through the same markets, side by side.',
      'Open **Why this number?** in **Monte Carlo** to see what the rate counts, and which years decide it.',
      'Another **Seed** draws other markets. If your rate hardly changes, it can be relied on.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Asking for a forecast.** The line in the middle of the chart is not what will come.',
      '**Polishing the rate.** It rises at once if you enter a higher return. [Nothing else](/learn/how-assumptions-change-the-answer) has become safer.',
    ],
  },
];
