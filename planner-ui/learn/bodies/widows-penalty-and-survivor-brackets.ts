import { bracketTax } from '#engine/tax/federalIncomeTax.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';
import { picture } from '../pictures/widows-penalty-survivor-brackets.ts';

const { brackets, standardDeduction } = LAW.federalTax;
const [irmaaStart] = LAW.medicare.irmaaTiers;
const INCOME = 120_000;
const taxAs = (status: 'single' | 'marriedFilingJointly') =>
  fmtMoney(bracketTax(brackets[status], INCOME - standardDeduction[status]));
const startOf22 = (status: 'single' | 'marriedFilingJointly') =>
  fmtMoney(brackets[status].find(({ ratePct }) => ratePct === 22)?.lowerBound ?? 0);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `After a death, the survivor soon pays tax as a single person. Most limits are then half as high, so the same income is taxed more. People call this the widow's penalty, and it hits widowers too.

The year of the death itself still counts as a joint year. The change comes with the next one.`,
  },
  {
    type: 'figure',
    image: { src: 'widows-penalty-survivor-brackets.webp' },
    alt: picture.alt,
    caption: 'The change comes in the year after the death.',
  },
  { type: 'heading', text: 'What becomes smaller' },
  {
    type: 'table',
    caption: `Limits of ${LAW_YEAR}.`,
    columns: ['Limit', 'Together', 'Alone'],
    rows: [
      [
        'Standard deduction',
        fmtMoney(standardDeduction.marriedFilingJointly),
        fmtMoney(standardDeduction.single),
      ],
      ['The 22% bracket begins at', startOf22('marriedFilingJointly'), startOf22('single')],
      [
        "Medicare's surcharge begins above",
        fmtMoney(irmaaStart?.magiOver.marriedFilingJointly ?? 0),
        fmtMoney(irmaaStart?.magiOver.single ?? 0),
      ],
    ],
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `An income of ${fmtMoney(INCOME)}, before any extra deduction for age, costs a couple ${taxAs('marriedFilingJointly')} in federal tax. A single person pays ${taxAs('single')}.

That is what happens if the income stays. Often it does not. [Lee and Chris](/learn/example-survivor-years) live on Social Security and a pension, and one death ends a good part of both. There, the lost income hurts more than the tax.`,
  },
  { type: 'heading', text: 'What couples can do before' },
  {
    type: 'prose',
    md: 'While the brackets for two still hold, you can take money out of large traditional accounts. Or you [move it to a Roth IRA](/learn/roth-conversion-basics). It costs tax now and saves tax later. If both of you live long, you may have paid early for nothing.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: '**Survivor transition** shows the tax before and after a death at several ages. Its column **Convert-early lever** says what such conversions would change for your heirs.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Looking at the bracket alone.** The Medicare surcharge can come with it.',
      '**Fearing it with a small income.** Couples who pay little tax together will pay little alone.',
    ],
  },
];
