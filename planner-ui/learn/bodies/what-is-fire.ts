import type { ArticleBlock } from '../articleTypes.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `FIRE stands for "financial independence, retire early". You are independent when your savings could pay for your life, whether you go on working or not.

The way there is plain: spend well below what you earn, and invest the rest for years. What people do with the freedom differs.`,
  },
  { type: 'heading', text: 'Four varieties' },
  {
    type: 'table',
    columns: ['Name', 'The idea', 'What it asks of you'],
    rows: [
      [
        '[Lean](/learn/example-lean-fat-fire)',
        'Stop early on a small budget',
        'Little room when something goes wrong',
      ],
      ['Fat', 'Stop early on a large one', 'More years of work, or a high income'],
      [
        '[Coast](/learn/example-coast-fire)',
        'Save early, then only earn what you spend',
        'To leave the savings alone for decades',
      ],
      [
        '[Barista](/learn/example-barista-fire)',
        'Part-time work pays for some of it',
        'A job that you like, and that lasts',
      ],
    ],
  },
  { type: 'heading', text: 'What is harder before 60' },
  {
    type: 'list',
    items: [
      '**Health insurance.** Medicare begins at 65. Until then you [buy your own](/learn/healthcare-before-65), and its price can depend on your income.',
      '**Locked accounts.** Most retirement accounts charge 10% for withdrawals before 59½. There are [ways around it](/learn/rule-of-55-and-72t), and a brokerage account has no such rule.',
      '**Time.** Fifty years hold more bad markets than thirty. The usual rules of thumb were made for thirty.',
      '**Social Security.** It counts your best 35 years of pay. Years without any lower the benefit.',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Set a **Retirement age** in **Household**. Then look in **Results** at **Path to financial independence**. It shows how much you would need, when you reach it, and what you would need today to stop saving.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Planning with the spending of a thrifty year.** Teeth, cars and roofs come back.',
      '**Retiring from the wrong thing.** If it is the job that wears you out, another one may help sooner.',
    ],
  },
];
