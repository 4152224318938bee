import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const BUDGET = [
  { name: 'House and heating', two: 22_000, one: 21_000 },
  { name: 'Food', two: 12_000, one: 7_000 },
  { name: 'Car', two: 8_000, one: 6_000 },
  { name: 'Travel and fun', two: 12_000, one: 7_000 },
  { name: 'Clothes, gifts and the rest', two: 6_000, one: 4_000 },
];
const forTwo = BUDGET.reduce((sum, { two }) => sum + two, 0);
const forOne = BUDGET.reduce((sum, { one }) => sum + one, 0);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `One person needs more than half of what two have spent. A house costs nearly the same to heat, whoever sits in it.

How much more depends on your own bills. Go through them once, line by line.`,
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'table',
    columns: ['A year', 'Together', 'Alone'],
    rows: [
      ...BUDGET.map(({ name, two, one }) => [name, fmtMoney(two), fmtMoney(one)]),
      ['All of it', fmtMoney(forTwo), fmtMoney(forOne)],
    ],
  },
  {
    type: 'prose',
    md: `Alone, this person needs ${Math.round((forOne / forTwo) * 100)}% of what they spent together. Somebody who moves to a small apartment would need less. Somebody who now pays for help in the garden would need more.`,
  },
  { type: 'heading', text: 'Why it matters so much' },
  {
    type: 'prose',
    md: "The survivor's years are the last ones of a plan, when the savings are smallest. A few thousand dollars a year can decide whether they last.",
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Enter your share as **Survivor spending** in **Spending**. If you leave it blank, the planner goes on with 100%.',
      'It holds from the year after the first death.',
      'It changes your usual spending only. Health insurance falls by itself, since one person pays for one. Property costs and debts stay.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Entering 50%.** It makes a plan look safe, and leaves the survivor short.',
      '**Forgetting what the other one did for nothing.** Cooking, driving and repairs may have to be paid for.',
    ],
  },
];
