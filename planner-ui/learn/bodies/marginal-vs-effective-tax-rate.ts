import { federalTaxFigures } from '#engine/tax/federalTax.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';

const { single, marriedFilingJointly: joint } = LAW.federalTax.brackets;
const brackets = single.map(({ lowerBound, ratePct }, index) => [
  `${ratePct}%`,
  fmtMoney(lowerBound),
  fmtMoney(joint[index]?.lowerBound ?? Number.NaN),
]);

const benefits = 40_000;
const fromIra = 50_000;
const more = 1_000;
const taxOn = (ordinaryIncome: number) =>
  federalTaxFigures({
    year: LAW_YEAR,
    filingStatus: 'marriedFilingJointly',
    ordinaryIncome,
    capitalGains: 0,
    ssBenefits: benefits,
    peopleAged65Plus: 2,
  }).totalTax;
const tax = taxOn(fromIra);
const averagePct = (100 * tax) / (benefits + fromIra);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `The effective rate is the part of your whole income that goes to tax. The marginal rate is what the next dollar costs.

The second is usually much higher. It is the one to ask for when you think about a withdrawal, a conversion or a part-time job.`,
  },
  { type: 'heading', text: 'Why there are two' },
  {
    type: 'prose',
    md: 'Income is taxed in steps, called brackets. Each rate holds only for the dollars within its step. The first dollars stay cheap, however much comes on top.',
  },
  {
    type: 'table',
    caption: `Federal brackets of ${LAW_YEAR}. Taxable income is what is left after deductions.`,
    columns: ['Rate', 'Taxable income from, single', 'Joint return'],
    rows: brackets,
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Ruth and Paul are both 70. They get ${fmtMoney(benefits)} from Social Security and take ${fmtMoney(fromIra)} out of an IRA. Their federal tax for ${LAW_YEAR} is ${fmtMoney(tax)}, or ${averagePct.toFixed(1)}% of it all.

Now they take out another ${fmtMoney(more)}. It costs them ${fmtMoney(taxOn(fromIra + more) - tax)}. That is more than any bracket of theirs, because [more of their Social Security](/learn/how-social-security-is-taxed) is taxed too.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Change one withdrawal or conversion, and look at the column **Tax** in **Results** before and after. The difference also includes state tax.',
  },
  {
    type: 'formula',
    expression: 'marginal rate = extra tax ÷ extra income',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Fearing the next bracket.** Only the dollars above its line are taxed at the higher rate.',
      '**Forgetting what else follows income.** [Some costs jump](/learn/tax-cliffs-and-bracket-edges) at a certain line, and no tax rate shows them.',
    ],
  },
];
