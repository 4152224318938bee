import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/reports-csv-exports-sharing.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `You can save a plan as a report, as a table or as a plan file. Which one you need depends on who gets it.

Whatever you save holds your whole financial life. None of these files is encrypted.`,
  },
  {
    type: 'figure',
    image: { src: 'reports-csv-exports-sharing.webp' },
    alt: picture.alt,
    caption: 'Only the plan file can be opened in the planner again.',
  },
  {
    type: 'table',
    columns: ['For whom', 'What to take', 'Where'],
    rows: [
      ['Your spouse, or a drawer', 'a printed report', '**Report**, then **Save as PDF…**'],
      [
        'Someone without this planner',
        'a report that opens in any browser',
        '**Report**, then **Save web report**',
      ],
      ['You, with a spreadsheet', 'all years as a table', '**Results**, then **Download CSV**'],
      ['You, on another computer', 'the plan itself', '**Results**, then **Save plan file**'],
      [
        'An adviser with another program',
        'what the plan assumes',
        '**Assumptions card**, then **Copy as text**',
      ],
    ],
  },
  { type: 'heading', text: 'What the report says' },
  {
    type: 'prose',
    md: 'Its first page answers whether the money lasts. The pages after it show your accounts, each year, and what the plan assumes. It is a picture of one day. It does not change when you go on with the plan.',
  },
  { type: 'heading', text: 'What the plan file is for' },
  {
    type: 'prose',
    md: 'Only this file can be opened in the planner again, and changed. Keep one on another disk, in case the computer breaks.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Sending the file by email.** It can be read on its way, and it stays in two mailboxes. Hand it over, or use a service that encrypts.',
      '**Sharing the result without what it assumes.** Another program will come to another figure, and nobody will know why.',
      '**Keeping an old report as the truth.** Write on it when you will look again.',
    ],
  },
];
