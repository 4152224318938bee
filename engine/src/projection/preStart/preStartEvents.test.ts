/*
 * Checks which entries of a plan cause a warning when they are dated before its first year, and
 * how the warning reads. Each row of the table lays a few changes over an empty plan that starts
 * in 2030, and names the pattern of the one expected warning, or null for none. The numbering of
 * equal warnings is tested separately at the end.
 */
import { expect, test } from 'vitest';
import {
  part,
  sampleConversion,
  sampleQcd,
  sampleWithdrawal,
} from '../../actions/testing/sampleRequests.ts';
import { createEmptyPlan } from '../../model/emptyPlan.ts';
import type { Plan } from '../../model/planSchema.ts';
import { numberIdenticalWarnings } from './numberIdenticalWarnings.ts';
import { preStartEvents } from './preStartEvents.ts';

const empty = createEmptyPlan({ name: 'Early' });
type Changes = { readonly [Section in keyof Plan]?: unknown };
/**
 * The spread replaces whole sections of the plan, which is why the helpers below copy the other
 * fields of `expenses` and `strategies` back in. The cast lets a row leave out fields that the
 * tested code does not read.
 */
const warningsOf = (changes: Changes, startYear = 2030) =>
  preStartEvents({ ...empty, ...changes } as unknown as Plan, startYear).map(
    ({ warning }) => warning,
  );

/**
 * The goal is dated 2027 unless a row changes it, so it is early by default.
 */
const expenses = (goal: object) => ({
  expenses: {
    ...empty.expenses,
    oneTimeGoals: [{ id: 'g', label: 'Roof', year: 2027, amount: 1, ...goal }],
  },
});
const strategies = (changes: object) => ({ strategies: { ...empty.strategies, ...changes } });
const savings = { type: 'cash', id: 'cash', name: 'Savings' };
/**
 * With no sale planned, the reverse mortgage row gets the warning about its credit line and no
 * second one about a sale.
 */
const house = { type: 'property', id: 'house', name: 'House', value: 1, plannedSaleYear: null };
/**
 * Bought before the start but paying out in 2031, so there is still something to price. The row
 * that moves the payout to 2028 covers the other wording, without a cost.
 */
const ladder = {
  id: 'l',
  name: 'Bridge',
  startYear: 2031,
  endYear: 2031,
  annualRealAmount: 1_000,
  purchase: { year: 2029, fundingAccountId: 'cash' },
};

// Some rows rest on a detail. The payoff is 10,000 × 1.06 = $10,600. The named conversion requests
// 1,000 cents, shown as $10, and draws on two accounts that are both called Savings, so the name
// appears once. The gift is dated February 30, which is no real date, so its warning falls back to
// the year alone.
test.each<[string, Changes, RegExp | null]>([
  [
    'a goal',
    expenses({}),
    /^The Roof goal is dated 2027, before this plan starts in 2030, so it is not counted\. .* move it to 2030 or later\.$/,
  ],
  ['a goal that has time', expenses({ latestYear: 2030 }), null],
  ['a goal whose time is over', expenses({ latestYear: 2029 }), /dated 2029/],
  [
    'an income',
    { incomes: [{ type: 'oneTime', id: 'i', label: 'Bonus', year: 2029 }] },
    /^The Bonus income is dated 2029/,
  ],
  [
    'an income that ended',
    { incomes: [{ type: 'recurring', id: 'i', label: 'Rent', endYear: 2029 }] },
    /^The Rent income ends in 2029/,
  ],
  [
    'an income without an end',
    { incomes: [{ type: 'recurring', id: 'i', label: 'Rent', endYear: null }] },
    null,
  ],
  [
    'an annuity',
    {
      accounts: [
        savings,
        {
          type: 'annuity',
          id: 'a',
          name: 'Annuity',
          purchase: { year: 2029, premium: 50_000, fundingAccountId: 'cash' },
        },
      ],
    },
    /not taken from Savings\. If that balance still includes the premium, lower it by \$50,000\.$/,
  ],
  [
    'a ladder',
    { accounts: [savings], incomeFloor: { ladders: [ladder] } },
    /its \$\d+ cost is not taken from Savings/,
  ],
  [
    'a ladder that pays nothing any more',
    { incomeFloor: { ladders: [{ ...ladder, startYear: 2028, endYear: 2028 }] } },
    /buys no rungs/,
  ],
  [
    'a reverse mortgage',
    { accounts: [{ ...house, hecm: { openYear: 2028 } }] },
    /modeled as opening in 2030/,
  ],
  ['a sale', { accounts: [{ ...house, plannedSaleYear: 2029 }] }, /the plan sells it in 2030/],
  [
    'a sale of what is worth nothing',
    { accounts: [{ ...house, value: 0, plannedSaleYear: 2029 }] },
    /property tax and insurance stop/,
  ],
  [
    'a payoff',
    {
      accounts: [
        { type: 'debt', id: 'd', name: 'Loan', balance: 10_000, interestPct: 6, payoffYear: 2029 },
      ],
    },
    /pays it off in 2030: \$10,600, its \$10,000 balance/,
  ],
  [
    'a payoff of nothing',
    {
      accounts: [
        { type: 'debt', id: 'd', name: 'Loan', balance: 0, interestPct: 6, payoffYear: 2029 },
      ],
    },
    null,
  ],
  [
    'a conversion window',
    strategies({ rothConversion: { mode: 'fillToTarget', startYear: 2026, endYear: 2029 } }),
    /runs from 2026 to 2029/,
  ],
  [
    'a conversion of nothing',
    strategies({ rothConversion: { mode: 'manual', conversions: [{ year: 2029, amount: 0 }] } }),
    null,
  ],
  [
    'a named conversion',
    {
      accounts: [savings, { ...savings, id: 'ira' }],
      ...strategies({
        retirementActions: [
          sampleConversion({
            requestedAmount: 1_000,
            allocations: [part('a', 'ira'), part('b', 'cash')],
          }),
        ],
      }),
    },
    /^A \$10 Roth conversion for a household member from Savings is dated June 30, 2026, before/,
  ],
  [
    'a gift on no real date',
    strategies({ retirementActions: [sampleQcd({ executionDate: '2026-02-30' })] }),
    /to Shelter is dated 2026, before/,
  ],
  [
    'a withdrawal',
    strategies({ retirementActions: [sampleWithdrawal()] }),
    /already reflect it\.$/,
  ],
])('%s before the plan starts', (_, changes, warning) => {
  // Comparing the whole list also fails a row that produces an extra warning.
  const warnings = warningsOf(changes);
  if (warning === null) expect(warnings).toEqual([]);
  else expect(warnings).toEqual([expect.stringMatching(warning)]);
});

test('equal sentences are numbered', () => {
  // The two equal entries are separate objects, as they are in a plan. The numbering finds its
  // place by identity, so one object listed twice would be called the first both times.
  const events = ['a', 'b', 'a'].map((warning) => ({ warning }));
  expect(numberIdenticalWarnings(events).map(({ warning }) => warning)).toEqual([
    'a This is the first of two identical entries.',
    'b',
    'a This is the second of two identical entries.',
  ]);
});
