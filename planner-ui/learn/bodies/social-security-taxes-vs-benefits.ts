import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';

const PAY = 60_000;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `You pay 6.2% of your wages into Social Security, and your employer pays as much again. Whether you get it back depends above all on how long you live.

There is no account with your name on it. Your taxes pay for those who are retired now, and others will pay for you.`,
  },
  { type: 'heading', text: 'What goes in' },
  {
    type: 'prose',
    md: `On a salary of ${fmtMoney(PAY)}, you pay ${fmtMoney(PAY * 0.062)} a year. Nothing is due on pay above ${fmtMoney(LAW.socialSecurity.taxableWageBase)} in ${LAW_YEAR}. If you work for yourself, you pay both halves.`,
  },
  { type: 'heading', text: 'What comes out' },
  {
    type: 'list',
    items: [
      '**A pension for life**, which rises with prices.',
      '**Help if you can no longer work**, long before retirement.',
      '**Money for your family**, if you die.',
    ],
  },
  {
    type: 'prose',
    md: 'Only the first of these looks like savings. The others are like insurance on a house: most people are glad that they never needed it.',
  },
  { type: 'heading', text: 'Who gets back more' },
  {
    type: 'table',
    columns: ['More for each dollar paid in', 'Less'],
    rows: [
      ['people who live long', 'people who die early'],
      ['people with small wages', 'people with large wages'],
      ['couples with one main earner', 'couples who earn the same'],
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Enter your **Earnings record** in **Social Security**. Then open **Social Security Optimizer**, the tab **Benefits only**, and there **What you paid in vs. what you get back**. A ratio above 1 means that you can expect more than you have paid.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Comparing it with stocks.** Stocks may pay more. They do not promise a check at 97.',
      '**Letting it decide when you claim.** What you have paid is paid, whatever you do now.',
    ],
  },
];
