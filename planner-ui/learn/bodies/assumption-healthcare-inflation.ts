import { createEmptyPlan } from '#engine/model/emptyPlan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const { inflationPct, healthcareExtraInflationPct } = createEmptyPlan().assumptions;
const together = inflationPct + healthcareExtraInflationPct;
const monthly = 500;
const after = (years: number, pct: number) => fmtMoney(monthly * (1 + pct / 100) ** years);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Insurance, doctors and care have gone up in price faster than most things. So the planner lets them rise by ${healthcareExtraInflationPct}% a year more than other prices.

With a general inflation of ${inflationPct}%, that makes ${together}% in all.`,
  },
  {
    type: 'table',
    caption: `What a cost of ${fmtMoney(monthly)} a month grows to, in nominal dollars`,
    columns: ['Years', 'Like other prices', 'Like medical costs'],
    rows: [10, 20, 30].map((years) => [
      `${years}`,
      after(years, inflationPct),
      after(years, together),
    ]),
  },
  { type: 'heading', text: 'What it applies to' },
  {
    type: 'list',
    items: [
      'your health insurance before 65',
      'Medicare premiums, their surcharges, and what you pay beside them',
      'long-term care, if you plan for some',
    ],
  },
  {
    type: 'prose',
    md: 'It matters most late in life, when these costs are a larger part of what you spend. If you retire before 65, it also counts for the years until Medicare.',
  },
  { type: 'heading', text: 'Can that go on forever?' },
  {
    type: 'prose',
    md: 'No. If one cost always outran the others, it would take all of your income in the end. But a retirement may be over before it slows down. If you think it will be sooner, enter less, and see what difference it makes.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Enter it as **Healthcare extra inflation** in **Assumptions**. At 0, medical costs rise like everything else.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Entering the whole rate.** The field takes only what comes on top of inflation.',
      '**Raising the premium too.** Enter what insurance costs today, in **Spending**. The planner does the rest.',
    ],
  },
];
