import type { ArticleBlock } from '../articleTypes.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `The sentence at the top is the answer. Everything below shows why, from the whole plan down to a single year.

If you have only a minute, read the sentence and the three facts under it.`,
  },
  { type: 'heading', text: 'From top to bottom' },
  {
    type: 'table',
    columns: ['Part of the page', 'What it answers'],
    rows: [
      ['The answer', 'Does the money last? In how many varied markets?'],
      ['The three facts', 'What may you spend, and which years are the hardest?'],
      ['**Savings**', 'How much is left at the end of each year, and in which kind of account?'],
      ['**Money each year**', 'Where does it come from, and what is it needed for?'],
      ['**Year by year**', 'What exactly happens in a single year?'],
    ],
  },
  {
    type: 'prose',
    md: 'If the money does not last, the facts are others. They show the first year that is short, and what you would have to live on afterwards.',
  },
  { type: 'heading', text: 'Going into a year' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Press a year that the page names, or the button at the end of its row.',
      'Follow the money from left to right.',
      'Close it, and try the year before. The cause is often there.',
    ],
  },
  {
    type: 'callout',
    md: "The page opens in today's dollars. Switch to **Nominal $** when you compare it with a tax form or a statement.",
  },
  { type: 'heading', text: 'Taking it with you' },
  {
    type: 'prose',
    md: 'The buttons above the table save it for a spreadsheet, as a report, or as a plan file. [Which one is for what](/learn/reports-csv-exports-and-sharing).',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Beginning with the table.** It has a row for every year. The charts tell you which rows to read.',
      '**Overlooking a notice.** If the page says that entries are left out, correct them first.',
    ],
  },
];
