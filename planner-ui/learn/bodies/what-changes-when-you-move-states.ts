import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };

const { lifetimeTax, variants } = figures['moving-state-tax'];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `From the day you move, your new state taxes your income, and the old one no longer does. The year of the move is split between them.

The rest of your life moves too: what a home costs, what you spend, and which doctors you can see.`,
  },
  { type: 'heading', text: 'What the planner works out, and what it asks of you' },
  {
    type: 'table',
    columns: ['What changes', 'Who sees to it'],
    rows: [
      ['State income tax, before and after the move', 'the planner'],
      ['The year of the move', 'the planner, by months'],
      ['Federal tax and Social Security', 'nobody: they stay the same'],
      ['The home, with its costs and property tax', 'you, in **Accounts**'],
      ['Everyday costs, and health insurance before 65', 'you, in **Spending**'],
    ],
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: 'Avery lives in Florida, which has no income tax, and plans to move to Kentucky, which has one. The plan compares three ways.',
  },
  {
    type: 'table',
    caption: 'Federal and state tax over the whole plan, in nominal dollars',
    columns: ['What Avery does', 'Tax'],
    rows: [
      ['Stays in Florida', fmtMoney(variants['stay-fl'].lifetimeTax)],
      ['Moves as planned', fmtMoney(lifetimeTax)],
      ['Moves sooner', fmtMoney(variants['move-ky'].lifetimeTax)],
    ],
  },
  {
    type: 'prose',
    md: 'So the plan shows what living in Kentucky costs in taxes. It cannot show what it is worth to Avery. [See the plan](/learn/example-moving-state-tax).',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'If you have decided, press **Add a move** in **Household**.',
      'If you are still choosing, open **Relocation Compare**. It puts your plan into up to five states and changes nothing in it.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Moving for the tax alone.** A higher rent can cost more than the tax ever did.',
      '**Leaving a flat rate in place.** **State effective tax** in **Assumptions** replaces the rules of every state. Set it to 0 before you compare.',
    ],
  },
];
