import type { ArticleBlock } from '../articleTypes.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Corvanta Kestrix is a retirement planner for households, and for the advisers who help them. It answers what people lie awake over: does the money last, what may we spend, and what does a decision change?

It sells no investments and no insurance, and it earns nothing from what you decide.`,
  },
  { type: 'heading', text: 'What it is made for' },
  {
    type: 'list',
    items: [
      '**Exact where the law is exact.** Taxes and benefits follow the published rules of each year.',
      '**Open about the rest.** Nobody knows future markets or life spans. You can see and change what is assumed.',
      '**Quick enough to play with.** Every entry shows at once what it changes.',
    ],
  },
  { type: 'heading', text: 'What it is not' },
  {
    type: 'prose',
    md: 'It is no adviser, and it does not know you. It says what a choice costs and what it gains. Whether it is worth that to you is yours to say. Some steps cannot be taken back, such as buying an annuity. Talk to someone who knows your situation first.',
  },
  { type: 'heading', text: 'How to use its answers' },
  {
    type: 'list',
    items: [
      'Compare choices rather than reading one result.',
      'Look at the plan again once a year, and whenever something large changes.',
      'Show it to the people it concerns. A plan for two is made by two.',
    ],
  },
  {
    type: 'prose',
    md: 'You can read [how the figures are checked](/learn/how-corvanta-checks-its-math), [what is left out](/learn/what-corvanta-models) and [the full disclaimer](/disclaimer).',
  },
];
