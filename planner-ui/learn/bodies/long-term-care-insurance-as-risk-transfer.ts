import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/long-term-care-insurance-risk-transfer.ts';

const PREMIUM = 2_800;
const MONTHLY_BENEFIT = 5_000;
const CARE = 95_000;
const paidInFirstYear = MONTHLY_BENEFIT * 12 * (1 - 90 / 365);
const paid = paidInFirstYear + MONTHLY_BENEFIT * 12 * 2;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `You pay a premium every year. If you need care for a long time, the insurer pays a part of the cost. If you never do, the premiums are gone, as with insurance on a house that never burned.

What you buy is not a gain on average. It is a limit on the worst case.`,
  },
  {
    type: 'figure',
    image: { src: 'long-term-care-insurance-risk-transfer.webp' },
    alt: picture.alt,
    caption: 'The price is a premium every year, perhaps for nothing.',
  },
  { type: 'heading', text: 'What the words in a policy mean' },
  {
    type: 'table',
    columns: ['Term', 'Meaning'],
    rows: [
      ['Monthly benefit', 'the most it pays in a month'],
      ['Benefit period', 'for how many years it pays'],
      ['Elimination period', 'the first days of care, which you pay yourself'],
      ['Inflation rider', 'how much the benefit grows each year'],
    ],
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'scenario',
    name: 'Three years of care',
    assumptions: [
      { label: 'Care costs', value: `${fmtMoney(CARE)} a year` },
      { label: 'The policy pays', value: `${fmtMoney(MONTHLY_BENEFIT)} a month, after 90 days` },
      { label: 'Premium', value: `${fmtMoney(PREMIUM)} a year for 20 years` },
    ],
    summary: `Care costs ${fmtMoney(CARE * 3)}, and the policy pays ${fmtMoney(paid)} of it. The premiums were ${fmtMoney(PREMIUM * 20)}. Without care, they would have bought nothing but quiet nights.`,
  },
  { type: 'heading', text: 'Whom it helps' },
  {
    type: 'prose',
    md: 'With small savings, the premium hurts more than the policy helps. With very large ones, you can pay for care yourself. In between, a long illness of one spouse can use up what the other needs. That is where such a policy does the most.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Enter the policy in **Insurance** and add a **Care event** for the same person. The **LTC stress test** then shows what the policy changes, premiums included.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Buying without an inflation rider.** What pays for care today may pay for half of it in 25 years.',
      '**Leaving no room for a higher premium.** Insurers can raise it. If you then stop, you may lose the coverage.',
    ],
  },
];
