import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const income = 80_000;
const tax = 2_400;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Leave this field at 0, and the planner applies the tax rules of your state. Any other figure takes their place with one flat rate.

It is meant for the rare household that the rules do not fit.`,
  },
  { type: 'heading', text: 'What you give up with a flat rate' },
  {
    type: 'list',
    items: [
      'Brackets, deductions and the relief that many states give to retired people.',
      'The difference between states. The rate holds wherever you live in the plan.',
      'The change when pay ends and pensions begin. The rate stays the same for life.',
    ],
  },
  { type: 'heading', text: 'How to find the rate' },
  {
    type: 'formula',
    expression: 'rate = state tax on your last return ÷ income on it',
    note: `A tax of ${fmtMoney(tax)} on an income of ${fmtMoney(income)} makes ${(100 * tax) / income}%.`,
  },
  {
    type: 'prose',
    md: 'Take the tax that you really owed. The top rate of your state would be far too high, since it holds only for the last dollars.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'The field is **State effective tax (override)** in **Assumptions**.',
      'A city or county tax has its own field below it, **Local income tax**. You need no override for that.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Filling it in because it is there.** In most plans the rules of the state come closer to your tax bill.',
      '**Forgetting it before a move.** The planner would then see [no difference](/learn/what-changes-when-you-move-states) between two states.',
    ],
  },
];
