import { claimFactor } from '#engine/socialSecurity/claimingArithmetic.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const FULL_BENEFIT = 2_000;
const monthlyAt = (years: number) => FULL_BENEFIT * claimFactor(1964, 7, 15, { years, months: 0 });
const early = monthlyAt(62);
const late = monthlyAt(70);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A bridge is money for the years between your last paycheck and a later Social Security claim. It pays what the early benefit would have paid, so waiting does not mean living on less.

You spend savings first and get a larger check later, for life.`,
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'scenario',
    name: 'Nina stops working at 62 and claims at 70',
    assumptions: [
      { label: 'Benefit at 62', value: `${fmtMoney(early)} a month` },
      { label: 'Benefit at 70', value: `${fmtMoney(late)} a month` },
      { label: 'Years to bridge', value: '8' },
    ],
    summary: `The bridge has to pay ${fmtMoney(early * 12)} a year, or ${fmtMoney(early * 12 * 8)} in all. It earns some interest on the way, so she needs a little less. In return she has ${fmtMoney(late - early)} more each month from 70 on, in today's dollars.`,
  },
  { type: 'heading', text: 'What it costs and gains' },
  {
    type: 'list',
    items: [
      '**You gain** income that rises with prices and cannot run out. For a couple, it also lasts as long as the survivor lives.',
      '**You give up** savings. If you die early, they are spent, and your heirs get less.',
    ],
  },
  { type: 'heading', text: 'Where to keep the money' },
  {
    type: 'prose',
    md: 'You know the years and the amounts, so a fall in the markets should not touch this money. Cash does that, and so do bonds that come due one year after another. If they also follow prices, this is called [a TIPS ladder](/learn/tips-ladders).',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Open **Social Security Optimizer**. If somebody in your plan waits to claim, it has a card **Social Security bridge**. There you see the years, the yearly amount and the price of a ladder. You can compare the wait with an early claim, and add the ladder to your plan.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Bridging with stocks.** A bad market in these years makes the wait expensive.',
      '**Leaving nothing beside it.** A broken roof does not wait until you are 70.',
    ],
  },
];
