import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `These guardrails ask one question each year: how likely is it that the money lasts? You cut back when the answer falls below a limit, and may spend more when it rises above another.

The simpler kind looks at [the share of your savings that you spend](/learn/dynamic-spending-guardrails). That share can mislead.`,
  },
  { type: 'heading', text: 'Where the simple kind goes wrong' },
  {
    type: 'prose',
    md: `Kim retires at 62 and waits with Social Security until 70. For eight years the savings pay for everything, so a large share of them goes each year. That looks like danger, but it was planned. From 70 on, much less is needed.

The chance that the money lasts takes the coming benefits into account. It falls only when something has really changed.`,
  },
  { type: 'heading', text: 'From a chance to an amount' },
  {
    type: 'prose',
    md: 'Nobody can watch a probability. So the planner searches for the two balances at which the chance would leave your limits.',
  },
  {
    type: 'table',
    caption: 'What an answer can look like',
    columns: ['Your savings', 'What the plan does'],
    rows: [
      [`below ${fmtMoney(640_000)}`, 'Cuts what can wait'],
      ['in between', 'Goes on as before'],
      [`above ${fmtMoney(1_150_000)}`, 'Brings back what was cut, or adds wishes'],
    ],
  },
  {
    type: 'callout',
    md: 'The two balances are those of today, and the plan keeps them for later years. If you mean to live on savings until your benefits begin, a planned fall can cross the lower one.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Enter a **Required floor** in **Spending**.',
      'Choose **Risk-based guardrails** under **Dynamic spending policy**.',
      'Set both limits. 70% and 95% are where the planner begins.',
      'Press **Solve dollar thresholds**, and again after larger changes to the plan.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Setting the lower limit at 90%.** You would cut back often, and mostly without need.',
      '**Reading 70% as a 30% chance of ruin.** In the other 30% of markets, you would have to change something on the way.',
      '**Using old amounts.** After a few years, or a new pension, the balances are no longer right.',
    ],
  },
];
