import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/withdrawal-order-basics.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A common order is cash first, then the brokerage account, then traditional accounts, and Roth last. It lets the accounts with the best tax treatment grow longest.

It is simple, and often not the cheapest. Years with little taxable income can be followed by years with a great deal.`,
  },
  {
    type: 'figure',
    image: { src: 'withdrawal-order-basics.webp' },
    alt: picture.alt,
    caption: 'Even income over the years is often taxed less than ups and downs.',
  },
  { type: 'heading', text: 'Three ways to go about it' },
  {
    type: 'table',
    columns: ['In the planner', 'What it does', 'Where it can fail'],
    rows: [
      [
        'Sequential',
        'One kind of account after the other',
        'Low taxes at first, then large required withdrawals',
      ],
      [
        'Proportional across accounts',
        'A little from each, every year',
        'Takes Roth money that could still grow',
      ],
      [
        'Bracket-targeted',
        'Traditional money first, up to the top of a tax bracket',
        'Pays more tax in the first years',
      ],
    ],
  },
  { type: 'heading', text: 'Why even income can cost less' },
  {
    type: 'prose',
    md: `Tax rates rise with income. Two years of average income are usually taxed less than one low year and one high one. So it can pay to take some traditional money early, while your tax rate is low.

Other things speak against it. Before 65, [more income can raise the price of health insurance](/learn/aca-premium-tax-credits-and-magi). Later it can raise what Medicare costs.`,
  },
  { type: 'heading', text: 'What you cannot choose' },
  {
    type: 'prose',
    md: 'From 73 or 75 on, part of each traditional account [must come out](/learn/rmds-required-minimum-distributions) every year. The planner takes that first, whatever order you set. Inherited accounts have their own dates.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Set the **Withdrawal order** in **Strategy**, then watch **Lifetime tax** in the bar at the top.',
      'To keep some money within easy reach, open **Reserves** and enter a **Taxable safety-net floor**.',
      'A health savings account is always drawn on last.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Looking only at the tax of this year.** A low tax now can mean a high one for twenty years.',
      '**Forgetting the heirs.** They pay tax on what a traditional account leaves them, and usually none on a Roth IRA.',
    ],
  },
];
