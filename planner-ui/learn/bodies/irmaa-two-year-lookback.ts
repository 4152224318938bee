import { fmtMoney, fmtMoneyCents } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };
import { LAW, LAW_YEAR } from '../lawFigures.ts';

const { partBStandardMonthly, irmaaTiers } = LAW.medicare;
const steps = irmaaTiers.map((tier, index) => {
  const from = index === irmaaTiers.length - 1 ? 'from' : 'over';
  const { single, marriedFilingJointly: joint } = tier.magiOver;
  const extra = tier.partBTotalMonthly - partBStandardMonthly + (tier.partDSurchargeMonthly ?? 0);
  return [`${from} ${fmtMoney(single)}`, `${from} ${fmtMoney(joint)}`, fmtMoneyCents(extra)];
});
const { years } = figures['bracket-fill-roth'];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Medicare looks at your tax return of two years ago. If your income was high in ${LAW_YEAR - 2}, you pay more in ${LAW_YEAR}, even if you earn much less now.

The extra charge is called IRMAA, the income-related monthly adjustment amount. Each person pays it on top of the premiums for Part B (doctors) and Part D (medicines).`,
  },
  {
    type: 'figure',
    image: { src: 'irmaa-lookback.webp' },
    alt: 'Income is above the limit of Medicare only in year 2. The surcharge comes in year 4.',
    caption: 'A high income costs more two years later.',
  },
  { type: 'heading', text: 'What it costs' },
  {
    type: 'table',
    caption: `Each person's surcharge in ${LAW_YEAR}. One dollar over a limit costs the whole step.`,
    columns: [`Income in ${LAW_YEAR - 2}, single`, 'Joint return', 'Extra a month'],
    rows: steps,
  },
  {
    type: 'prose',
    md: 'Money moved to a Roth IRA counts as income here, and so does tax-free interest. Tax-free Roth withdrawals do not, nor does the untaxed part of Social Security.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Morgan and Riley move their IRA savings to Roth IRAs, the last of it in 2030. In 2031 they have ${fmtMoney(years['2031'].magi)} of income that counts, and pay a surcharge of ${fmtMoney(years['2031'].irmaaSurcharge)}. The income of 2029 decided it. [See their plan](/learn/example-bracket-fill-roth).`,
  },
  {
    type: 'table',
    caption: 'In the dollars of each year',
    columns: ['Year', 'Income that counts', 'Surcharge for both'],
    rows: Object.entries(years).map(([year, { magi, irmaaSurcharge }]) => [
      year,
      fmtMoney(magi),
      fmtMoney(irmaaSurcharge),
    ]),
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Enter **Recent annual MAGI** in Assumptions. At 0, your first two years show no surcharge.',
      'If you stopped working or lost your spouse, you can [ask for a lower charge](/learn/appealing-irmaa-ssa-44). Allow for it in Spending.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Starting to look at 65.** The income of the year you turn 63 sets the first bill.',
      '**Avoiding it at any price.** A surcharge for a year can cost less than higher taxes later.',
    ],
  },
];
