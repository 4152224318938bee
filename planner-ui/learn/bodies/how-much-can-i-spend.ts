import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };

const { 'example-couple': planned } = figures;
const { 'spend-more': spendingMore } = planned.variants;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `There is a most that you could spend every year without running out, and the planner can find it. It tries amounts on your whole plan, with its taxes, benefits and health costs, until the money just lasts.

Treat that amount as an edge, not as a target. It holds if markets stay steady, and they never do.`,
  },
  { type: 'heading', text: 'Three amounts to know' },
  {
    type: 'list',
    items: [
      '**What you need.** Food, a home, health, and whatever you could not give up in a bad year.',
      '**What you want.** The life that you would call normal.',
      '**What would last.** The edge. The further it lies above what you want, the more a plan can bear.',
    ],
  },
  {
    type: 'prose',
    md: 'If the edge lies below what you want, you have four ways to move it. Work longer, spend less later in life, claim Social Security at another age, or use the value of your house.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `[Alex and Sam](/learn/example-couple) have enough for the life that they plan. If they spend 15% more every year, the money still lasts. But what is left at the end shrinks from ${fmtMoneyCompact(planned.endingNetWorthToday)} to ${fmtMoneyCompact(spendingMore.endingNetWorthToday)}, in 2026 dollars. That difference would have paid for a bad decade, or for years of care.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Open **How much can I spend?** The headline is the edge, in the dollars of the first year.',
      '**What rules of thumb say** puts it beside well-known rules for the first year.',
      '**Monte Carlo** shows in how many varied markets an amount lasts.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Spending right up to the edge.** Then the first bad year has to be paid for by cutting back.',
      '**Staying far below it for life.** Many people leave more than they ever meant to.',
    ],
  },
];
