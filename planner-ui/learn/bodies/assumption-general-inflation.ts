import { createEmptyPlan } from '#engine/model/emptyPlan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const { inflationPct } = createEmptyPlan().assumptions;
const groceries = 150;
const YEARS = 25;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `This figure says how much more the same life costs each year. A new plan takes ${inflationPct}%.

At that rate, groceries for ${fmtMoney(groceries)} cost ${fmtMoney(groceries * (1 + inflationPct / 100) ** YEARS)} in ${YEARS} years.`,
  },
  { type: 'heading', text: 'What grows with it' },
  {
    type: 'table',
    columns: ['Grows with inflation', 'Does not'],
    rows: [
      ['your spending', 'a pension without a yearly raise'],
      ['tax brackets and the standard deduction', 'payments on a fixed mortgage'],
      ['Social Security, unless you plan with less', 'the line above which benefits are taxed'],
    ],
  },
  {
    type: 'prose',
    md: "It also turns future dollars into today's. So a higher figure makes what you see in **Results** smaller, even where no balance has changed.",
  },
  { type: 'heading', text: 'Which figure to choose' },
  {
    type: 'prose',
    md: 'If you have no view of your own, keep the one that is there. To see how much it matters to you, add one point and look at the end of the plan. Households with a fixed pension feel it most. Those who live on Social Security hardly feel it, since their benefit rises too.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Enter it as **Inflation** in **Assumptions**. Medical costs rise faster, and have [a figure of their own](/learn/assumption-healthcare-inflation) on top.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      "**Setting it to 0 for results in today's dollars.** The planner already shows those.",
      '**Changing it alone.** When prices rise faster, [returns](/learn/assumption-investment-returns) are usually higher too.',
    ],
  },
];
