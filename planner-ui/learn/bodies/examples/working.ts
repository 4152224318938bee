import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import figures from '../../exampleFigures.json' with { type: 'json' };
import type { ExampleText } from './exampleText.ts';
import { outcomeTable } from './outcomeTable.ts';

const {
  'aggressive-saver': taylor,
  'barista-fire': robin,
  'coast-fire': morgan,
  'early-career-match': alex,
  'lean-fat-fire': jessie,
  'salary-growth-escalation': dana,
} = figures;

/** Households that will still work for ten years or more. */
export const WORKING: Readonly<Record<string, ExampleText>> = {
  'early-career-match': {
    summary: 'Time does most of the work here: the first money in has 35 years to grow.',
    more: `The match is worth ${fmtMoney(65_000 * 0.04)} a year to Alex, like a raise of 4%. It is lost in every year in which Alex saves less than that.

For the first ten years the chart hardly moves. Later, the growth of one year is larger than what Alex pays in. At 60, the savings are worth ${fmtMoneyCompact(alex.years['2061'].savingsToday)} in 2026 dollars.`,
  },
  'salary-growth-escalation': {
    summary: 'The share of pay that is saved stays the same. The amount does not.',
    more: `Many people save the same amount for years, while their pay rises. The share that they save shrinks without their noticing. Dana's contributions rise by 3% a year instead.

At 55, the savings are worth ${fmtMoneyCompact(dana.years['2051'].savingsToday)} in 2026 dollars, and have to last for forty years.`,
  },
  'coast-fire': {
    summary: 'After 40 nothing more goes into the two accounts, and nothing comes out before 60.',
    more: `The two accounts hold ${fmtMoneyCompact(morgan.years['2036'].inAccountsToday)} at 40 and ${fmtMoneyCompact(morgan.years['2056'].inAccountsToday)} at 60, both in 2026 dollars. All of the difference is growth. The planner also keeps the pay that Morgan does not spend, as unassigned cash beside them.

What Morgan gains is freedom in between: a job that pays the bills is enough. What it costs is the safety of saving on. If markets do badly for those twenty years, there is no new money to make up for it.`,
  },
  'barista-fire': {
    summary: 'Part-time pay covers most of the spending, so little has to come out of the savings.',
    more: `Part-time work changes two things at once. Less has to be withdrawn, and the savings have 25 more years to grow. They are worth ${fmtMoneyCompact(robin.years['2036'].savingsToday)} in 2026 dollars when Robin leaves the main career.

Health insurance is the hard part. Part-time jobs often come without it, so the plan pays for coverage until Medicare begins at 65.`,
  },
  'aggressive-saver': {
    summary: 'Low spending helps twice: more is saved, and less is needed later.',
    more: `Someone who spends half of what is left after tax saves a year of spending with each year of work. That is why Taylor can think of stopping at 45, when the savings are worth ${fmtMoneyCompact(taylor.years['2041'].savingsToday)} in 2026 dollars.

A plan for fifty years needs more care than one for thirty. Small changes in returns, prices or spending have more time to add up. Try a lower return before you believe the result.`,
  },
  'lean-fat-fire': {
    summary: 'The same savings, with two ideas of a good life.',
    more: 'How much is enough depends on what you spend, more than on what you earn. The scenario changes nothing but the yearly spending.',
    extraBlocks: [
      outcomeTable({
        Lean: jessie,
        Fat: jessie.variants['fat-fire'],
      }),
    ],
  },
  'hsa-stealth-retirement': {
    summary: 'Chris stops working at 50, fifteen years before Medicare.',
    more: `The account has one rule to remember. Withdrawals for medical care are untaxed at any age. For anything else they are taxed as income, and before 65 there is a penalty on top.

So the plan draws on the account last and lets it grow. Some states, California among them, do tax what goes into it.`,
  },
};
