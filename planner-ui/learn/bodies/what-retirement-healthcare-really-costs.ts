import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';

const partB = LAW.medicare.partBStandardMonthly * 12 * 2;
const EXTRAS = 200 * 12 * 2;
const OWN_SHARE = 3_000;
const together = partB + EXTRAS + OWN_SHARE;
const after = (years: number, ratePct: number) => fmtMoney(together * (1 + ratePct / 100) ** years);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Expect a few thousand dollars a year for each of you. It will probably grow faster than your other bills. Frightening totals of several hundred thousand are the same cost, added up over thirty years.

A yearly amount is easier to plan with. You already pay one now.`,
  },
  { type: 'heading', text: 'What it is made of' },
  {
    type: 'table',
    caption: `A couple on Medicare in ${LAW_YEAR}. Only the first line is set by law. The others are examples.`,
    columns: ['For two people', 'A year'],
    rows: [
      ['Medicare Part B', fmtMoney(partB)],
      ['Medigap and medicines', fmtMoney(EXTRAS)],
      ['Dentist, glasses, hearing aids and what insurance leaves', fmtMoney(OWN_SHARE)],
      ['Together', fmtMoney(together)],
    ],
  },
  { type: 'heading', text: 'Why it grows' },
  {
    type: 'prose',
    md: `Prices in health care have long risen faster than others, and older people need more of it. If other prices rise 2.5% a year, the ${fmtMoney(together)} would be ${after(20, 2.5)} in 20 years. At 5.5%, it would be ${after(20, 5.5)}.`,
  },
  { type: 'heading', text: 'Two costs that stand apart' },
  {
    type: 'list',
    items: [
      '**The years before 65.** [Insurance of your own](/learn/healthcare-before-65) can cost several times as much.',
      '**Care late in life.** Many never need it for long. For others [it is the largest bill of all](/learn/long-term-care-costs-and-insurance).',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Premiums are entered in **Spending**, under Healthcare. What you pay at the dentist or the pharmacy is part of your usual spending. In **Assumptions**, **Healthcare extra inflation** says how much faster premiums and care rise than other prices.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Setting aside one large sum.** Most of it is a monthly bill like any other.',
      '**Lowering all spending with age.** You may travel less at 85, but you will not see the doctor less.',
    ],
  },
];
