import { seppAnnualAmount } from '#engine/ira/required/sepp.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';
import { picture } from '../pictures/rule-of-55-72t.ts';

const balance = 500_000;
const age = 52;
const level = fmtMoney(seppAnnualAmount(LAW, 'amortization', balance, age));
const recomputed = fmtMoney(seppAnnualAmount(LAW, 'rmd', balance, age));

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `At 59½ you can take money out of your retirement accounts without a penalty. Before that, a withdrawal usually costs 10% on top of the income tax, but the law knows exceptions.

Two of them fit people who stop working early. They are named after an age and a paragraph of the tax law.`,
  },
  {
    type: 'figure',
    image: { src: 'rule-of-55-72t.webp' },
    alt: picture.alt,
    caption: 'The penalty comes on top of income tax, which is due at any age.',
  },
  {
    type: 'table',
    columns: ['', 'Rule of 55', '72(t) payments'],
    rows: [
      ['From when', 'You leave the employer in the year you turn 55, or later', 'Any age'],
      [
        'Which account',
        'The plan at that employer, no IRA',
        'An IRA, or the plan of an employer you have left',
      ],
      ['How much', 'As you like', 'A set amount each year'],
      ['How long', 'As you like', 'Until 59½, and for at least five years'],
    ],
  },
  { type: 'heading', text: 'Rule of 55: do not move the money' },
  {
    type: 'prose',
    md: 'When you leave an employer, it is common to move the 401(k) to an IRA. Doing so ends this exception. If you may need the money before 59½, leave enough of it where it is. Ask first whether the plan lets you take out a part.',
  },
  { type: 'heading', text: '72(t): do not stop' },
  {
    type: 'prose',
    md: `A formula sets the payment, from the balance and your age. With ${fmtMoney(balance)} at ${age}, it can be ${level} a year under the rules of ${LAW_YEAR}. A second method starts at ${recomputed} and is worked out anew each year.

If you take more, or less, or stop too soon, the penalty is due for all the years before. That suits a steady need, not a life that may still change.`,
  },
  { type: 'heading', text: 'Money that is open anyway' },
  {
    type: 'list',
    items: [
      'What you paid into a Roth IRA yourself, though not what it earned.',
      'Money [moved to a Roth IRA](/learn/roth-conversion-basics) at least five years ago.',
      'Inherited accounts, and everything in a brokerage account.',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'For the rule of 55, set the account to **401(k)/403(b)** and your **Retirement age** to 55 or more. The rest follows. For the payments, open **Special cases** in the account and select **72(t) SEPP**. [Jordan lives on them](/learn/example-bridge-early-retirement).',
  },
];
