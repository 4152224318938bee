import { hsaLimitsForYear } from '#engine/params/lookups.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';
import { picture } from '../pictures/account-types-overview.ts';

const { employee401k, ira } = LAW.contributionLimits;
const { params: hsa } = hsaLimitsForYear(LAW_YEAR);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Accounts differ in when you pay tax: on the money that goes in, on what it earns, or on what comes out. The investments inside can be the same.

That is why two people with equal savings can have different amounts to spend.`,
  },
  {
    type: 'figure',
    image: { src: 'account-types-overview.webp' },
    alt: picture.alt,
    caption:
      'Federal income tax in short, with exceptions everywhere. A savings account is taxed like a brokerage account, without the gain.',
  },
  { type: 'heading', text: 'What the rules ask in return' },
  {
    type: 'list',
    items: [
      `**There are limits.** In ${LAW_YEAR} you can put ${fmtMoney(employee401k)} of your pay into a 401(k) and ${fmtMoney(ira)} into IRAs. For an HSA it is ${fmtMoney(hsa.family)} for a family. From 50 or 55 on, you can add more.`,
      '**There is an age.** Before 59½, most withdrawals from retirement accounts cost 10% extra.',
      '**There is an end.** From 73 or 75 on, part of a traditional account must come out each year.',
    ],
  },
  { type: 'heading', text: 'Why it helps to have several' },
  {
    type: 'prose',
    md: 'With money in more than one kind of account, you can choose each year which to use. That lets you keep your income below a limit, or pay for a new roof without a high tax. [The order in which you use them](/learn/withdrawal-order-basics) matters for decades.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Add each account under its own kind in **Accounts**. For a brokerage account, enter the cost basis too: it is what you paid, and it is not taxed again.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Counting all dollars alike.** Part of a traditional IRA belongs to the IRS.',
      '**Calling an IRA an investment.** It is only the wrapping. What is inside decides how it grows.',
    ],
  },
];
