import { taxableSocialSecurity } from '#engine/tax/taxableSocialSecurity.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW } from '../lawFigures.ts';
import { picture } from '../pictures/social-security-taxation.ts';

const { tier50Start, tier85Start } = LAW.ssBenefitTaxation;
const BENEFITS = 40_000;
const rows = [10_000, 20_000, 40_000, 80_000].map((otherIncome) => [
  fmtMoney(otherIncome),
  fmtMoney(taxableSocialSecurity(LAW, 'marriedFilingJointly', otherIncome, BENEFITS)),
]);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Some people pay no tax on their benefit, and nobody pays tax on all of it. It depends on what else you have.

At most 85% of the benefit is added to your taxable income. That is a share, not a tax rate. What is added is taxed like a pension, at your usual rate.`,
  },
  {
    type: 'figure',
    image: { src: 'social-security-taxation.webp' },
    alt: picture.alt,
    caption: 'What counts is taxed at your usual rate.',
  },
  { type: 'heading', text: 'How it is decided' },
  {
    type: 'formula',
    expression: 'combined income = other income + tax-free interest + half of the benefits',
    note: 'Roth withdrawals are not part of it.',
  },
  {
    type: 'table',
    columns: ['Combined income', 'Single', 'Joint return'],
    rows: [
      [
        'Nothing is taxed up to',
        fmtMoney(tier50Start.single),
        fmtMoney(tier50Start.marriedFilingJointly),
      ],
      [
        'Up to half is taxed up to',
        fmtMoney(tier85Start.single),
        fmtMoney(tier85Start.marriedFilingJointly),
      ],
    ],
    caption: 'Above the second line, up to 85% is taxed. These limits do not rise with prices.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Ruth and Paul get ${fmtMoney(BENEFITS)} of Social Security a year. How much of it is taxed depends on what they take from their IRA.`,
  },
  { type: 'table', columns: ['Taken from the IRA', 'Benefits that are taxed'], rows },
  {
    type: 'prose',
    md: 'In the middle of this range, another dollar from the IRA can make 85 cents of the benefit taxable too. So its tax is higher than the bracket suggests.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'There is nothing to enter. The planner works out the taxed part anew each year, and what your state makes of it.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Reading 85% as the tax.** In the 12% bracket, 85% of the benefit costs about ten cents on the dollar.',
      '**Counting on interest from municipal bonds.** It is not taxed itself, but it counts here.',
    ],
  },
];
