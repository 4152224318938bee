import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };

const { 'guardrails-flex-goals': flexible, 'fixed-target-spending': fixed } = figures;

const savings = 1_000_000;
const fallen = 780_000;
const spending = 40_000;
const canWait = 15_000;
const percentOf = (balance: number) => `${((spending / balance) * 100).toFixed(1)}%`;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Guardrails are limits that you set in advance. When your savings have fallen too far for what you spend, you cut back a little. When they have grown well, you may spend more.

So you need not guess in a panic, nor live poorly for fear of a crash.`,
  },
  { type: 'heading', text: 'How they work' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Note which share of your savings you spend in the first year.',
      'Each year, work out the share again.',
      'If it is more than 120% of the first one, cut what can wait by a tenth.',
      'If it is less than 80%, bring a tenth back.',
    ],
  },
  {
    type: 'prose',
    md: `Suppose you spend ${fmtMoney(spending)} out of ${fmtMoney(savings)}, which is ${percentOf(savings)}. The upper limit is then ${((spending / savings) * 120).toFixed(1)}%. After a bad year ${fmtMoney(fallen)} are left, and the same spending is ${percentOf(fallen)}. If ${fmtMoney(canWait)} of your budget can wait, you spend ${fmtMoney(canWait / 10)} less.`,
  },
  { type: 'heading', text: 'What it brings, and what it costs' },
  {
    type: 'prose',
    md: `[Riley](/learn/example-guardrails-flex-goals) has two versions of one plan. With a fixed budget the money lasts ${fixed.moneyLasts}, with guardrails ${flexible.moneyLasts}. The price is paid in between: several leaner years, and wishes that come late or never.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Enter a **Required floor** in **Spending**. Guardrails never cut it, and without one they have nothing to cut.',
      'Choose **Withdrawal-rate guardrails** under **Dynamic spending policy**.',
      'Run **Monte Carlo**. Steady markets show little of what guardrails do.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Calling too much essential.** If only a little can be cut, the limits change little.',
      '**Setting limits that you would not keep.** Ask your spouse before the bad year.',
    ],
  },
];
