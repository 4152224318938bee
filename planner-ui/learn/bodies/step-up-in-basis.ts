import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/step-up-in-basis.ts';

const PAID = 40_000;
const WORTH = 200_000;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `When you sell shares, you pay tax on what they have gained since you bought them. When you leave them to somebody, that gain is forgotten.

For your heirs, the shares count as bought on the day of your death, at that day's price. This is called a step-up in basis. Basis is the price from which a gain is measured.`,
  },
  {
    type: 'figure',
    image: { src: 'step-up-in-basis.webp' },
    alt: picture.alt,
    caption: 'An IRA is different: there, your heirs pay the tax.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Walter paid ${fmtMoney(PAID)} for shares that are now worth ${fmtMoney(WORTH)}.`,
  },
  {
    type: 'table',
    caption: 'With a tax of 15% on gains.',
    columns: ['What he does', 'Taxed gain', 'Tax'],
    rows: [
      ['He sells them himself', fmtMoney(WORTH - PAID), fmtMoney((WORTH - PAID) * 0.15)],
      ['His daughter inherits and sells them', fmtMoney(0), fmtMoney(0)],
      [
        'He gives them to her, and she sells them',
        fmtMoney(WORTH - PAID),
        fmtMoney((WORTH - PAID) * 0.15),
      ],
    ],
  },
  { type: 'heading', text: 'What gets it, and what does not' },
  {
    type: 'table',
    columns: ['Gains are forgotten', 'Heirs pay tax'],
    rows: [
      ['shares and funds in a brokerage account', 'traditional IRA and 401(k)'],
      ['a house', 'HSA, unless a spouse inherits'],
    ],
  },
  { type: 'heading', text: 'What it means for your plan' },
  {
    type: 'prose',
    md: 'Old shares with large gains pass on better than a traditional IRA does. That can matter for what you spend first, if you want to leave something. It is no reason to go without: the tax on a gain is much smaller than the gain.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Heirs pay nothing on brokerage accounts and property here. When the first of a couple dies, the law may raise the basis of what that person owned. The planner leaves that out, so the survivor may pay less tax than it shows.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Giving old shares away shortly before the end.** With a gift, the old price goes along.',
      '**Keeping everything in one share for it.** If its price halves, more is lost than any tax.',
    ],
  },
];
