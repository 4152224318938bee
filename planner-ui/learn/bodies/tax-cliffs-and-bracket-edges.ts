import { acaParametersForCoverageYear } from '#engine/params/lookups.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';
import { picture } from '../pictures/tax-cliffs-bracket-edges.ts';

const { aca, federalPovertyLine } = acaParametersForCoverageYear(LAW_YEAR).params;
const { firstPerson, perAdditionalPerson } = federalPovertyLine.contiguous;
const creditEnds = ((firstPerson + perAdditionalPerson) * aca.maxFplPctForCredit) / 100;
const highestSharePct = aca.applicablePctBreakpoints.at(-1)?.applicablePct ?? Number.NaN;
const ownShare = (creditEnds * highestSharePct) / 100;
const premium = 24_000;

const { partBStandardMonthly, irmaaTiers } = LAW.medicare;
const [tier] = irmaaTiers;
const surcharge = tier
  ? 12 * (tier.partBTotalMonthly - partBStandardMonthly + (tier.partDSurchargeMonthly ?? 0))
  : Number.NaN;
const surchargeFrom = tier?.magiOver.marriedFilingJointly ?? Number.NaN;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `At the edge of a tax bracket, one more dollar costs a few cents. At a cliff, one more dollar can cost thousands.

There are two large cliffs around retirement. Both have to do with health insurance, and both look at your income (MAGI).`,
  },
  {
    type: 'figure',
    image: { src: 'tax-cliffs-bracket-edges.webp' },
    alt: picture.alt,
    caption: 'The large cliffs have to do with health insurance.',
  },
  {
    type: 'table',
    caption: `A couple in ${LAW_YEAR}`,
    columns: ['Line', 'Income', 'What one dollar over it costs'],
    rows: [
      ['Next tax bracket', 'several', 'a few cents'],
      ['Marketplace credit ends', fmtMoney(creditEnds), `up to ${fmtMoney(premium - ownShare)}`],
      ['First Medicare surcharge', fmtMoney(surchargeFrom), `${fmtMoney(2 * surcharge)}`],
    ],
  },
  { type: 'heading', text: 'Before 65: the marketplace credit' },
  {
    type: 'prose',
    md: `The credit pays part of the premium for insurance from the marketplace. It ends at ${aca.maxFplPctForCredit}% of the federal poverty line.

The amount in the table is for a premium of ${fmtMoney(premium)} a year. Just below the line, the couple pays ${fmtMoney(ownShare)} of it. Just above, they pay all. [More on the credit](/learn/aca-premium-tax-credits-and-magi).`,
  },
  { type: 'heading', text: 'From 65 on: Medicare' },
  {
    type: 'prose',
    md: 'Medicare has several such lines, one above the other. It looks at your income of two years ago, so you notice the step late. [What each one costs](/learn/irmaa-two-year-lookback).',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      '**Results** shows the **MAGI** of every year.',
      '**Insights** tells you of a year that ends just above one of these lines.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Aiming for the last dollar.** Funds often pay out gains in December. Leave some room.',
      '**Treating every line as a cliff.** Entering a higher bracket costs next to nothing.',
    ],
  },
];
