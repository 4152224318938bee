import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const needed = 48_000;
const benefits = 30_000;
const pension = 6_000;
const certain = benefits + pension;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `The funded ratio says how much of your essential spending is paid by income that no market can take away. At 100%, a crash could cost you trips, but not your home.

Pension funds measure themselves in this way. It works for a household too.`,
  },
  {
    type: 'formula',
    expression: 'funded ratio = certain income ÷ essential spending',
    basis: 'today',
    where: [
      {
        symbol: 'certain income',
        meaning: 'Social Security, pensions, annuities and TIPS ladders',
      },
      { symbol: 'essential spending', meaning: 'what you would still pay for in a very bad year' },
    ],
    note: 'Both are added up over all years from retirement on, later years with less weight.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Rosa needs ${fmtMoney(needed)} a year for the essentials. Social Security pays ${fmtMoney(benefits)} and a pension ${fmtMoney(pension)}. That is ${fmtMoney(certain)}, or ${Math.round((certain / needed) * 100)}%. The other ${fmtMoney(needed - certain)} must come out of savings, whatever they are worth that year.`,
  },
  { type: 'heading', text: 'What the number tells you' },
  {
    type: 'list',
    items: [
      '**Below 100%** is common, and no fault. Your savings carry the rest, and you bear the risk.',
      '**Near 100%** lets you take more risk with what is left, or sleep better. That is your choice.',
      '**Far above 100%** can mean that more is locked into income than you need.',
    ],
  },
  {
    type: 'prose',
    md: 'To raise it, you can [claim Social Security later](/learn/social-security-claiming-age-basics), [buy income](/learn/pensions-and-annuities), or need less. Each costs something now.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: '**Income floor** shows the ratio under **Funded ratio**. Enter a **Required floor** in **Spending** first. Without it, your whole budget counts as essential, and the ratio looks too low.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Counting rent or dividends as certain.** Tenants leave, and companies stop paying.',
      '**Looking at one year.** A pension that never rises covers less each year. The planner counts that.',
    ],
  },
];
