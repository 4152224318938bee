import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };
import { picture } from '../pictures/scenarios-compare-choices.ts';

const inComfort = figures['lean-fat-fire'].variants['fat-fire'];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A scenario is your plan with something changed. You see both next to each other, and your plan stays as it is.

That makes it the place for every question that begins with “What if”.`,
  },
  {
    type: 'figure',
    image: { src: 'scenarios-compare-choices.webp' },
    alt: picture.alt,
    caption: 'Your own plan stays as it is.',
  },
  { type: 'heading', text: 'How to ask' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Open **Scenarios** and choose under **What if…**, for instance another retirement age.',
      'Look at what it would change in the plan, and press **Add scenario**.',
      'Read the table **Side-by-side**. Each scenario has a row below your plan.',
      'Choose one to see the difference in detail, and in varied markets.',
    ],
  },
  { type: 'heading', text: 'Which figure to compare' },
  {
    type: 'table',
    columns: ['Your question', 'Look at'],
    rows: [
      ['Does the money last?', 'Depletes'],
      ['What is left for the children?', 'After-tax estate'],
      ['Does it save taxes?', 'After-tax estate, not the tax alone'],
    ],
  },
  {
    type: 'prose',
    md: 'A lower tax can also mean that you earned less. What is left in the end counts everything.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Jessie wants to stop working at 45 and live on ${fmtMoney(45_000)} a year. A scenario asks what ${fmtMoney(80_000)} would do. The answer is one row in the table: with that budget, the money lasts ${inComfort.moneyLasts}. [See the plan](/learn/example-lean-fat-fire).`,
  },
  { type: 'heading', text: 'When you need two plans' },
  {
    type: 'prose',
    md: 'For a wholly different life, press **Duplicate plan** and change the copy as you like. **Compare plans** then puts the two side by side.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Changing three things at once.** You will not know which one helped.',
      "**Reading future dollars as today's.** Amounts in these tables are nominal. Compare them with each other.",
    ],
  },
];
