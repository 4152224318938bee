import { federalTaxFigures } from '#engine/tax/federalTax.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';
import { picture } from '../pictures/qcds-qualified-charitable-distributions.ts';

const benefits = 30_000;
const required = 40_000;
const gift = 10_000;
const yearWith = (ordinaryIncome: number) =>
  federalTaxFigures({
    year: LAW_YEAR,
    filingStatus: 'single',
    ordinaryIncome,
    capitalGains: 0,
    ssBenefits: benefits,
    peopleAged65Plus: 1,
  });
const fromBank = yearWith(required);
const fromIra = yearWith(required - gift);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `If you give to charity anyway, your IRA can do it for you. The money goes straight to the charity and never becomes your income.

Such a gift is called a qualified charitable distribution, or QCD. It counts toward the withdrawal that the law [requires of you](/learn/rmds-required-minimum-distributions) each year.`,
  },
  {
    type: 'figure',
    image: { src: 'qcds-qualified-charitable-distributions.webp' },
    alt: picture.alt,
    caption: 'The same gift, with less income on your tax return.',
  },
  { type: 'heading', text: 'What it takes' },
  {
    type: 'list',
    items: [
      'You are at least 70½ on the day of the gift.',
      'It comes from an IRA. A 401(k) will not do.',
      `In ${LAW_YEAR}, each person can give up to ${fmtMoney(LAW.rmd.qcdAnnualLimit)} this way.`,
    ],
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `George is 76 and single. He gets ${fmtMoney(benefits)} from Social Security, has to take ${fmtMoney(required)} out of his IRA, and gives ${fmtMoney(gift)} to his church.`,
  },
  {
    type: 'table',
    caption: `George's year ${LAW_YEAR}, without the small deduction that an ordinary gift may bring`,
    columns: ['He gives from', 'Income on his return (AGI)', 'Federal tax'],
    rows: [
      ['his bank account', fmtMoney(fromBank.agi), fmtMoney(fromBank.totalTax)],
      ['his IRA', fmtMoney(fromIra.agi), fmtMoney(fromIra.totalTax)],
    ],
  },
  {
    type: 'prose',
    md: 'His income falls by more than the gift, since less of his Social Security is taxed. A lower income can also keep Medicare cheaper.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: "Enter **QCD per year** in **Strategy**, in today's dollars. The gifts begin once somebody in the plan is old enough.",
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Taking the money home first.** Once it has been paid to you, it is your income. Ask the IRA to pay the charity.',
      '**Giving in order to save.** You keep more if you give nothing. This only makes a gift cheaper that you want to make.',
    ],
  },
];
