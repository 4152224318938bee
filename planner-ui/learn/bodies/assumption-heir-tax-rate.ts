import { createEmptyPlan } from '#engine/model/emptyPlan.ts';
import { bracketTax } from '#engine/tax/federalIncomeTax.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';

const { heirTaxRatePct } = createEmptyPlan().assumptions;
const inherited = 300_000;
const YEARLY = inherited / 10;
const { brackets, standardDeduction } = LAW.federalTax;
const taxOn = (income: number) => bracketTax(brackets.single, income - standardDeduction.single);
const rateAtPay = (pay: number) => Math.round((100 * (taxOn(pay + YEARLY) - taxOn(pay))) / YEARLY);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Whoever inherits a traditional IRA or 401(k) pays income tax on what comes out of it. This figure says how much of it goes to that tax.

A new plan takes ${heirTaxRatePct}%. Of ${fmtMoney(inherited)}, your heirs would then keep ${fmtMoney(inherited * (1 - heirTaxRatePct / 100))}.`,
  },
  { type: 'heading', text: 'How to find a good figure' },
  {
    type: 'prose',
    md: 'Think of the people who will inherit, and what they earn. Children often inherit in their fifties or sixties, when their pay is high. They also have to empty the account [within ten years](/learn/inherited-ira-10-year-rule), which adds to their income.',
  },
  {
    type: 'table',
    caption: `Federal tax in ${LAW_YEAR} on ${fmtMoney(YEARLY)} a year from an inherited IRA, for a single person. State tax comes on top.`,
    columns: ['Your heir earns', 'Share that goes to tax'],
    rows: [40_000, 80_000, 150_000, 250_000].map((pay) => [fmtMoney(pay), `${rateAtPay(pay)}%`]),
  },
  { type: 'heading', text: 'Where it matters' },
  {
    type: 'prose',
    md: 'It changes no year of your own life. It counts for [the after-tax estate](/learn/after-tax-estate), and so for the question whether [a Roth conversion](/learn/roth-conversion-basics) leaves more to your family.',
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
