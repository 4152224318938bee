import { acaParametersForCoverageYear } from '#engine/params/lookups.ts';
import { LATEST_ACA_COVERAGE_YEAR } from '#engine/params/yearTables.ts';
import { taxableSocialSecurity } from '#engine/tax/taxableSocialSecurity.ts';
import { fmtMoney, fmtMoneyCents } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';
import { picture } from '../pictures/conversion-ripples.ts';

const { partBStandardMonthly, irmaaTiers } = LAW.medicare;
const [firstTier] = irmaaTiers;
const surcharge = firstTier
  ? firstTier.partBTotalMonthly - partBStandardMonthly + (firstTier.partDSurchargeMonthly ?? 0)
  : 0;

const { federalPovertyLine, aca } = acaParametersForCoverageYear(LAW_YEAR).params;
const { firstPerson, perAdditionalPerson } = federalPovertyLine.contiguous;
const creditEndsAt = ((firstPerson + perAdditionalPerson) * aca.maxFplPctForCredit) / 100;

const benefits = 50_000;
const otherIncome = 30_000;
const converted = 10_000;
const taxedBenefits = (income: number) =>
  taxableSocialSecurity(LAW, 'marriedFilingJointly', income, benefits);
const moreBenefitsTaxed = taxedBenefits(otherIncome + converted) - taxedBenefits(otherIncome);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `For the IRS, converted money is income like any other. So everything that depends on your income can change with it, and not only your tax rate.

Some of these costs rise slowly. Others jump when you pass a limit by one dollar.`,
  },
  {
    type: 'figure',
    image: { src: 'conversion-ripples.webp' },
    alt: picture.alt,
    caption: 'Each of them looks at your income, and converted money is income.',
  },
  { type: 'heading', text: 'What can cost more' },
  {
    type: 'table',
    columns: ['What', 'For a couple', 'When'],
    rows: [
      [
        '[Medicare](/learn/irmaa-two-year-lookback)',
        `${fmtMoneyCents(surcharge)} more a month each, above ${fmtMoney(firstTier?.magiOver.marriedFilingJointly ?? 0)} of income`,
        'Two years later',
      ],
      [
        '[Marketplace insurance](/learn/aca-premium-tax-credits-and-magi)',
        `The whole credit ends above ${fmtMoney(creditEndsAt)}`,
        'The same year',
      ],
      [
        '[Social Security](/learn/how-social-security-is-taxed)',
        'More of the benefit is taxed, up to 85%',
        'The same year',
      ],
      [
        '[Gains on investments](/learn/ordinary-income-vs-capital-gains)',
        'They can move from a rate of 0% to 15%',
        'The same year',
      ],
    ],
    caption: `Limits of ${LAW_YEAR}. The credit's is for two people outside Alaska and Hawaii.`,
  },
  { type: 'heading', text: 'A small conversion, a larger bill' },
  {
    type: 'prose',
    md: `A couple receives ${fmtMoney(benefits)} from Social Security and ${fmtMoney(otherIncome)} from a pension. They convert ${fmtMoney(converted)}. That makes another ${fmtMoney(moreBenefitsTaxed)} of their benefits taxable. So their income for tax rises by ${fmtMoney(converted + moreBenefitsTaxed)}, nearly twice what they converted.

Once 85% of the benefits are taxed, this effect is over. Very small and very large incomes do not feel it.`,
  },
  { type: 'heading', text: 'Does that speak against converting?' },
  {
    type: 'prose',
    md: 'Not by itself. A surcharge for one year can be a fair price for lower taxes in twenty. But it belongs in the sum, and a slightly smaller conversion may avoid it.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: `All of these costs are part of the projection, but a lost credit only up to ${LATEST_ACA_COVERAGE_YEAR}: later figures are not published yet. To stay below a limit, choose **Up to a target** in **Strategy**. **Fill up to** offers the **Medicare surcharge tier** and the **Marketplace credit limit**.`,
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Starting at 65.** The income of the year you turn 63 decides the first Medicare bill.',
      '**Aiming at the last dollar.** A dividend in December can carry you over the limit. Leave some room.',
    ],
  },
];
