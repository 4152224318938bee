import { fmtMoney } from '#report-model/moneyFormats.ts';
import figures from '../../exampleFigures.json' with { type: 'json' };
import type { ExampleText } from './exampleText.ts';
import { outcomeTable } from './outcomeTable.ts';

const { 'all-401k-no-bridge': control, 'brokerage-bridge-401k': bridge } = figures;
const converting = bridge.variants['bridge-conversions'];

/** Households that stop working before most retirement accounts or Medicare are open to them. */
export const BEFORE_SIXTY: Readonly<Record<string, ExampleText>> = {
  'all-401k-no-bridge': {
    summary:
      'The savings are large enough to begin with. They are in the wrong place for the first years.',
    more: `The 401(k) plans save Sam and Jordan more tax while they work. Then the cash and the small brokerage account are used up within a few years, and the rest is behind the age limit. Over the plan they pay ${fmtMoney(control.lifetimePenalties)} in penalties alone.

[The paired example](/learn/example-brokerage-bridge-401k) saves the same amount each year, in other places.`,
    extraBlocks: [
      outcomeTable({
        'Nearly all in 401(k) plans': control,
        'With a bridge': bridge,
        'Bridge and conversions': converting,
      }),
    ],
  },
  'brokerage-bridge-401k': {
    household: {
      name: 'The Sam & Jordan household (bridge version)',
      assumptions: [
        { label: 'Filing status', value: 'Married Filing Jointly' },
        { label: 'Retirement age', value: '52 (both)' },
        { label: 'Wages', value: `${fmtMoney(105_000)} + ${fmtMoney(75_000)}, 1% real growth` },
        {
          label: 'Savings',
          value: `${fmtMoney(14_400)}/yr to 401(k)s (full match kept) + ${fmtMoney(30_600)}/yr brokerage`,
        },
        {
          label: 'Key difference',
          value: 'Savings destination only; budget, balances, and household identical',
        },
        {
          label: 'Built-in scenario',
          value:
            'Bracket-fill Roth conversions during the bridge (on this plan they lower lifetime tax and the money lasts longer)',
        },
      ],
    },
    summary:
      'This is the feature case: the taxable bridge keeps MAGI lower from 56 to 59½ and avoids penalties. No bridge year has published ACA figures, so both plans budget the full marketplace premium.',
    more: `The bridge has a price. Money in a brokerage account is taxed before it goes in, so Sam and Jordan pay more income tax while they work.

From 52 on they live on their cash first, then on what they sell from the brokerage account. Only the gain counts as income, and there is no penalty. The plan carries the full premium for health insurance in these years, since no figures for the credit are published yet.

Lifetime tax, with penalties, is ${fmtMoney(bridge.lifetimeTax)}. In the plan with nearly everything in 401(k) plans it is ${fmtMoney(control.lifetimeTax)}, and ${fmtMoney(control.lifetimePenalties)} of that are penalties. The money lasts ${bridge.moneyLasts} here and ${control.moneyLasts} there, so neither reaches the plan's last year, ${bridge.endYear}. With the conversions of the built-in scenario the tax is ${fmtMoney(converting.lifetimeTax)}, and the money lasts ${converting.moneyLasts}.`,
  },
  'bridge-early-retirement': {
    summary: 'Most of the money is in a traditional IRA, which Jordan is too young to use freely.',
    more: `The payments follow a formula and cannot be changed at will. They must go on until 59½, and for at least five years. Whoever stops or changes them early owes the penalty for all the years before.

That makes them safe for a steady need, and risky for a life that may still change. Jordan keeps a brokerage account and a Roth IRA beside them. [More on getting at your money early](/learn/rule-of-55-and-72t).`,
  },
  'early-retiree-aca': {
    summary:
      'Casey has little income to tax, and every dollar of it counts for the price of health insurance.',
    more: `Before 65, income decides twice: once for the tax, and once for the credit. Casey has cash to live on, so the income can be chosen. A small conversion each year uses low tax brackets and stays below the limit.

The figures for the credit are published for one or two years ahead. For later years the plan counts the full premium, so look at the first years when you compare.`,
  },
};
