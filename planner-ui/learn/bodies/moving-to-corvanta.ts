import type { ArticleBlock } from '../articleTypes.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Bring the facts, and leave the results behind. Balances, incomes and spending can be copied as they are. Success rates and tax figures cannot, since each program works them out in its own way.

Plan on an hour or two. Most of it goes into looking things up.`,
  },
  { type: 'heading', text: 'In this order' },
  {
    type: 'list',
    ordered: true,
    items: [
      'People, ages and state, in **Household**.',
      'Balances from the latest statements, in **Accounts**. Do not copy old ones from the other plan.',
      'Your benefit at full retirement age, in **Social Security**. The other program may show the amount at another age.',
      'Yearly spending without income tax, in **Spending**.',
      'Returns and inflation, in **Assumptions**. Enter the ones you used before, so that you can compare.',
    ],
  },
  { type: 'heading', text: 'Why the results differ' },
  {
    type: 'table',
    columns: ['What differs', 'How to check'],
    rows: [
      ["Today's or future dollars", 'Use the switch in **Results**.'],
      ['Returns before or after inflation', 'Here they are before inflation.'],
      ['Taxes inside or outside of spending', 'Here they come on top.'],
      ['The last year of the plan', 'Compare the planning ages.'],
    ],
  },
  {
    type: 'prose',
    md: 'Look at the first year before you compare the last. If income, taxes and spending of that year agree roughly, the rest is a matter of assumptions.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Making the results match.** Two honest models may differ by a third after thirty years.',
      '**Carrying over old workarounds.** You may have entered a tax or a premium by hand because the other program left it out. Here it would count twice.',
    ],
  },
];
