import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW } from '../lawFigures.ts';
import { picture } from '../pictures/real-estate-home-equity-debt.ts';

const { single, marriedFilingJointly: joint } = LAW.federalTax.section121Exclusion;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Your house counts as wealth in the plan, and pays for nothing until you sell it or borrow against it. Its costs do count every year: property tax, insurance and the mortgage.

For many people it is the largest thing they own. So it is worth deciding what it is for.`,
  },
  {
    type: 'figure',
    image: { src: 'real-estate-home-equity-debt.webp' },
    alt: picture.alt,
    caption: 'The more money a house gives you, the less of a home it stays.',
  },
  { type: 'heading', text: 'Four things a house can be' },
  {
    type: 'table',
    columns: ['You', 'What you gain', 'What it costs'],
    rows: [
      ['stay until the end', 'Your home, and something to leave', 'None of it helps you to live'],
      ['move to a smaller one', 'Money, and lower costs', 'Fees, and the work of moving'],
      ['sell and rent', 'All of the money', 'A rent that rises with prices'],
      ['borrow against it', 'Money while you stay', 'A loan that grows and is paid from the house'],
    ],
  },
  { type: 'heading', text: 'Tax on a sale' },
  {
    type: 'prose',
    md: `Much of the gain is untaxed if you owned and lived in the home for two of the last five years. The limit is ${fmtMoney(single)} for one person and ${fmtMoney(joint)} on a joint return. Only the gain counts, which is the price less what you paid and what you improved.`,
  },
  { type: 'heading', text: 'Paying off the mortgage?' },
  {
    type: 'prose',
    md: 'It saves you the interest, for certain, and lowers what you need each month. But the money is then in the walls. If it comes out of a traditional IRA, the tax can cost more than the interest saved.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Add a **Property** and a **Debt** in **Accounts**, each with its own costs.',
      'Enter a **Planned sale year** to see what a sale changes.',
      'Try a **Lump-sum payoff year** with the debt.',
      'From 62 on, **Reverse mortgage** shows what a line of credit on the home would do.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Counting the house as savings.** You cannot sell the kitchen to buy food.',
      '**Entering the mortgage twice.** With the debt in Accounts, leave it out of your yearly spending.',
    ],
  },
];
