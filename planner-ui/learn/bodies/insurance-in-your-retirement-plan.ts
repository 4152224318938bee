import type { ArticleBlock } from '../articleTypes.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Two kinds of policy need an entry of their own: insurance for long-term care, and life insurance that never ends. They pay so much, or hold so much, that your plan would be wrong without them.

For most others it is enough that the premium is part of what you spend.`,
  },
  { type: 'heading', text: 'Where each policy goes' },
  {
    type: 'table',
    columns: ['Policy', 'What to do'],
    rows: [
      ['Long-term care', 'enter it in **Insurance**'],
      ['Whole life and other permanent life', 'enter it in **Insurance**'],
      ['Health, before and after 65', 'enter it in **Spending**, under Healthcare'],
      ['Home', 'enter the premium with the property in **Accounts**'],
      ['Term life, disability, car', 'count the premium in your usual spending'],
    ],
  },
  { type: 'heading', text: 'What ends with work' },
  {
    type: 'prose',
    md: 'Term life and disability insurance protect a paycheck. Once there is none, they have little left to protect. Look at the date on which each policy ends, and take its premium out of your spending from then on.',
  },
  { type: 'heading', text: 'Four questions for any policy' },
  {
    type: 'list',
    items: [
      'Who would be in trouble without it?',
      'Could your savings bear the loss instead?',
      'Until what age do you pay, and can the premium rise?',
      'What do you lose if you give it up now?',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Counting a premium twice.** What you enter in Insurance should not be in your usual spending too.',
      '**Ending a policy because the plan looks better without it.** A plan without bad luck never needs insurance.',
    ],
  },
];
