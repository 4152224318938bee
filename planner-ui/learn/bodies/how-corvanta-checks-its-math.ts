import type { ArticleBlock } from '../articleTypes.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Each rule comes from the agency that makes it, and is tested on cases with a known result. All example plans are worked out again with each change to the program, and compared with their earlier results.

You need not take our word for it. Every result can be followed back to single years.`,
  },
  { type: 'heading', text: 'Check a year yourself' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Open **Results** and go to the table under **Year by year**.',
      'Choose a year near the beginning, and press **View flow**. You see where its money comes from and where it goes.',
      'Switch to nominal dollars, and hold the tax against your last return.',
      'Is it far off? Then look for an income that is missing, or one that was entered twice.',
    ],
  },
  { type: 'heading', text: 'What should agree, and what will not' },
  {
    type: 'table',
    columns: ['Figure', 'How close it should be'],
    rows: [
      ['Social Security benefit', 'to a few dollars, if you entered the estimate from ssa.gov'],
      ['Required withdrawal', 'to the dollar, from the balance at the end of last year'],
      ['Federal income tax', 'close, if you have no unusual credits or deductions'],
      ['Balances in ten years', 'not at all: they follow from what you assume'],
    ],
  },
  {
    type: 'prose',
    md: 'The page [How Corvanta is tested](/how-tested) tells more about the tests. The [disclaimer](/disclaimer) lists the source of each figure of the law, and the years for which it is loaded.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Comparing different years.** Tax brackets and limits change each January.',
      '**Comparing different dollars.** Your papers show nominal dollars, and the planner begins with those of today.',
    ],
  },
];
