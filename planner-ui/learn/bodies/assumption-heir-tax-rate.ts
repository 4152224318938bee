import { createEmptyPlan } from '#engine/model/emptyPlan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const { heirTaxRatePct } = createEmptyPlan().assumptions;
const inherited = 300_000;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Whoever inherits a traditional IRA or 401(k) pays income tax on what comes out of it. This figure says how much of it goes to that tax.

A new plan takes ${heirTaxRatePct}%. Of ${fmtMoney(inherited)}, your heirs would then keep ${fmtMoney(inherited * (1 - heirTaxRatePct / 100))}.`,
  },
  {
    type: 'table',
    columns: ['What you leave', 'What heirs other than your spouse pay'],
    rows: [
      ['Traditional IRA or 401(k)', 'this rate'],
      ['Health savings account (HSA)', 'this rate, on all of it'],
      ['Roth account', 'nothing'],
      ['Brokerage account, savings, home', 'nothing on what grew in your lifetime'],
    ],
  },
  { type: 'heading', text: 'How to find a good figure' },
  {
    type: 'prose',
    md: 'Think of the people who will inherit, and what they earn. Children often inherit in their fifties or sixties, when their pay is high. They also have to empty the account [within ten years](/learn/inherited-ira-10-year-rule), which adds to their income.',
  },
  { type: 'heading', text: 'Where it matters' },
  {
    type: 'prose',
    md: 'It changes no year of your own life. It counts for the after-tax estate, and so for the question whether [a Roth conversion](/learn/roth-conversion-basics) leaves more to your family.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Enter it as **Heir tax rate** in **Assumptions**. Below it you can set a rate for HSAs alone. If an account goes to charity, say so with the account: a charity pays no tax.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Mixing it up with the estate tax.** That is another tax, and it concerns few families.',
      '**Entering your own rate.** It is your heirs who pay.',
    ],
  },
];
