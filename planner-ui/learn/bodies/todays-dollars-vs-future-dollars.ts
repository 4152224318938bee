import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };

const { endYear, endingNetWorth, endingNetWorthToday } = figures['example-couple'];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A plan looks thirty years ahead, and by then a dollar will buy less than it does now. So every amount can be told in two ways: as the number on a future bank statement, or as what that number would buy today.

Both are right. They answer different questions.`,
  },
  {
    type: 'figure',
    chartId: 'purchasing-power',
    alt: `What ${fmtMoney(50_000)} buys falls to less than half within 30 years.`,
    caption: `What ${fmtMoney(50_000)} buys, if prices rise 3% a year.`,
  },
  { type: 'heading', text: 'Which one should I look at?' },
  {
    type: 'prose',
    md: `**Today's dollars** answer the questions that people live by: can we keep our way of life, and how much may we spend? You know what ${fmtMoney(90_000)} a year feels like now.

**Future dollars**, also called nominal, are what tax forms and statements will show. Look at them when you compare the plan with a document.`,
  },
  {
    type: 'callout',
    md: 'On the Results page, the switch with **Nominal $** turns all amounts from one into the other. It changes how the plan is told, never the plan.',
  },
  { type: 'heading', text: 'How one becomes the other' },
  {
    type: 'formula',
    expression: "today's dollars = future dollars ÷ (1 + inflation)ⁿ",
    where: [
      { symbol: 'inflation', meaning: 'what prices rise by in a year, from Assumptions' },
      { symbol: 'n', meaning: "the years since the plan's first" },
    ],
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `[Alex and Sam](/learn/example-couple) end their plan in ${endYear} with ${fmtMoneyCompact(endingNetWorth)} in nominal dollars. That sounds like a fortune. It would buy what ${fmtMoneyCompact(endingNetWorthToday)} buys in 2026.`,
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      "**Mixing the two.** Spending in future dollars and savings in today's dollars cannot be compared.",
      '**Raising your spending yourself.** Enter what you spend now. The planner lets it grow with prices.',
    ],
  },
];
