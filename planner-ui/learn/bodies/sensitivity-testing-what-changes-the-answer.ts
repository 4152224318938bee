import { TRUSTEES_DEFAULT_SS_HAIRCUT } from '#engine/params/planningFigures.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };
import { picture } from '../pictures/sensitivity-testing.ts';

const { cutPct, fromYear } = TRUSTEES_DEFAULT_SS_HAIRCUT;
const { endingNetWorthToday, variants } = figures['example-couple'];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Some figures in your plan decide nearly everything, and others hardly matter. To tell them apart, change one at a time and watch what moves.

It saves work too. You need to look up only the figures that count.`,
  },
  {
    type: 'figure',
    image: { src: 'sensitivity-testing.webp' },
    alt: picture.alt,
    caption: 'Two changes at once would tell you nothing about either.',
  },
  { type: 'heading', text: 'Try these first' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Spend a tenth more each year.',
      'Retire two years earlier, or later.',
      'Expect one point less from your investments.',
      'Live five years longer.',
      'Claim Social Security at another age.',
    ],
  },
  {
    type: 'prose',
    md: 'Go back to your own figure before you try the next one. Otherwise you measure two changes in one.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: 'Alex and Sam worry about Social Security. So they test a cut of their benefits, and for comparison a larger budget.',
  },
  {
    type: 'table',
    caption: 'In 2026 dollars',
    columns: ['What changes', 'Left at the end'],
    rows: [
      ['Nothing', fmtMoneyCompact(endingNetWorthToday)],
      [
        `Benefits are cut by ${cutPct}% from ${fromYear} on`,
        fmtMoneyCompact(variants['ss-cut'].endingNetWorthToday),
      ],
      ['They spend 15% more', fmtMoneyCompact(variants['spend-more'].endingNetWorthToday)],
    ],
  },
  {
    type: 'prose',
    md: 'The change that leaves the least deserves their attention first. [See their plan](/learn/example-couple).',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Add a row for each question in **Scenarios**.',
      'Press **Compare** in **Monte Carlo**. It tries other budgets and retirement ages for you.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Testing only what you fear.** The quiet figures, such as inflation, often weigh more.',
      '**Looking for the worst of everything.** A plan that survives all of it at once would let you do little.',
    ],
  },
];
