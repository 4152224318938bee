import { fmtMoney, fmtMoneyCents } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';
import { picture } from '../pictures/medicare-part-b-vs-d-irmaa.ts';

const { partBStandardMonthly, irmaaTiers } = LAW.medicare;
const rows = irmaaTiers.map(({ partBTotalMonthly, partDSurchargeMonthly }, index) => [
  `${index + 1}`,
  fmtMoneyCents(partBTotalMonthly - partBStandardMonthly),
  fmtMoneyCents(partDSurchargeMonthly ?? 0),
]);
const [first] = irmaaTiers;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A high income raises two Medicare premiums: the one for doctors, Part B, and the one for medicines, Part D. Both follow the same income and the same steps.

Most of the money goes to Part B. The part for medicines is smaller, and easier to overlook.`,
  },
  {
    type: 'figure',
    image: { src: 'medicare-part-b-vs-d-irmaa.webp' },
    alt: picture.alt,
    caption: 'Both parts depend on the same income.',
  },
  { type: 'heading', text: 'The two side by side' },
  {
    type: 'table',
    caption: `For one person, a month, in ${LAW_YEAR}. The steps begin above an income of ${fmtMoney(first?.magiOver.single ?? 0)}, or ${fmtMoney(first?.magiOver.marriedFilingJointly ?? 0)} on a joint return.`,
    columns: ['Step', 'Extra for Part B', 'Extra for Part D'],
    rows,
  },
  { type: 'heading', text: 'What differs' },
  {
    type: 'list',
    items: [
      `**Part B has one price.** Everybody pays ${fmtMoneyCents(partBStandardMonthly)}, and the surcharge comes on top.`,
      '**Part D has many.** Each insurer asks its own premium. The surcharge is the same for all of them, so a cheap plan does not make it smaller.',
    ],
  },
  {
    type: 'prose',
    md: 'A couple pays both surcharges twice, once for each person on Medicare. [How the income is measured](/learn/irmaa-two-year-lookback), and why it is that of two years ago, has an article of its own.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'You enter neither of them. The planner adds both surcharges to your health costs. As **Medicare extras / person / month** you enter only the plain premiums of Part D and Medigap.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Comparing only Part B.** The surcharge for medicines belongs to the price of a high income too.',
      '**Changing the drug plan to escape it.** Only a lower income, or [a change in your life](/learn/appealing-irmaa-ssa-44), does that.',
    ],
  },
];
