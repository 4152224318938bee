import type { ArticleBlock } from '../articleTypes.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Nobody knows what markets will do, so the planner tries a thousand possible ones. The success rate says in how many of them your money lasts to the end of the plan.

At 85%, it lasts in 850 and runs out early in 150. Your spending, taxes and benefits are worked out anew in each. This way of testing is called Monte Carlo.`,
  },
  {
    type: 'figure',
    image: { src: 'monte-carlo-paths.webp' },
    alt: 'Many lines begin at the same savings and drift apart. Most reach the end of the plan, and a few fall to nothing before.',
    caption: 'One plan in many markets.',
  },
  { type: 'heading', text: 'What the rate tells you' },
  {
    type: 'table',
    columns: ['Success rate', 'How the plan stands'],
    rows: [
      ['90% or more', 'It holds up in nearly every market.'],
      [
        '75% to 89%',
        'It holds up in most. After bad years you may have to spend less for a while.',
      ],
      ['60% to 74%', 'Poor markets would hurt. Look for something to change.'],
      ['below 60%', 'It needs good luck.'],
    ],
  },
  {
    type: 'prose',
    md: 'You need not aim for 100%. A plan that survives everything usually leaves a lot of money unspent. What is right for you also depends on how easily you could cut back.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'The bar at the top shows the rate as **Market success**.',
      '**Monte Carlo** shows when the money runs out, in the markets in which it does.',
      'Press **Compare** on that page to see what spending less or retiring later would do to the rate.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Making much of a point or two.** With a thousand markets, the rate is good to about one and a half points.',
      '**Reading it as the chance of ruin.** Most people notice early that money gets tight, and [change something](/learn/dynamic-spending-guardrails).',
    ],
  },
];
