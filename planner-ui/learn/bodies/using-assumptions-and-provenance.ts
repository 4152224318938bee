import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/assumptions-provenance.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Every figure that the planner uses comes from one of three places: from you, from the program, or from a publication. One page tells you which.

That helps when a result looks odd, or when somebody asks how you got it.`,
  },
  {
    type: 'figure',
    image: { src: 'assumptions-provenance.webp' },
    alt: picture.alt,
    caption: 'The planner writes one of these three beside each figure.',
  },
  { type: 'heading', text: 'How to get there' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Open **Assumptions**.',
      'At the end of the page, follow the link to every live assumption on one card.',
      'Read down the column **Where it comes from**.',
    ],
  },
  { type: 'heading', text: 'Figures of future years' },
  {
    type: 'prose',
    md: 'Tax brackets and limits are published a year ahead at most. For later years the planner lets most of them grow with prices. So the near years are exact, and the far ones a fair guess. The [disclaimer](/disclaimer) lists for which years each figure is loaded.',
  },
  { type: 'heading', text: 'When two programs disagree' },
  {
    type: 'prose',
    md: 'Press **Copy as text** on the same page, and hold the list against the other program. Start with returns, inflation and the last year of the plan. The cause is often found there.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Checking the law and not yourself.** A wrong balance does more harm than an old tax limit.',
      '**Leaving old figures in place.** Once a year, bring your balances and your spending up to date.',
    ],
  },
];
