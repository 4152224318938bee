/*
 * Runs small households through `annualWithdrawalPlan` and compares what each account gives, the
 * gains, the shortfall and the reserve used. The table covers the three strategies, the reserve,
 * vesting and tolerance. Two further tests look at the record of a taxable sale and at rounding.
 */
import { expect, test } from 'vitest';
import type { BalanceRow } from '../passState.ts';
import { annualWithdrawalPlan } from './withdrawalPlan.ts';
import type { WithdrawalSources } from './yearWithdrawals.ts';

type Row = readonly [type: string, balance: number, costBasis?: number, members?: object];

/**
 * An account's id is its type and its place in `rows`, so `taxable1` is a taxable account in the
 * second row. `vestingMode` is final unless `members` overrides it, which leaves employer shares
 * spendable by default.
 */
const plan = (need: number, rows: readonly Row[], changes: Partial<WithdrawalSources> = {}) =>
  annualWithdrawalPlan({
    needPlanDollars: need,
    states: rows.map(([type, balance, costBasis = 0, members = {}], index) => ({
      account: { id: `${type}${index}`, type, vestingMode: 'final', ...members },
      balance,
      costBasis,
    })) as unknown as BalanceRow[],
    strategy: { mode: 'sequential' },
    year: 2030,
    liquidReservePlanDollars: 0,
    ...changes,
  });

/**
 * A reserve of 150 holds back the whole taxable account and then 50 of the cash. That leaves 50 of
 * cash and the 1,000 of traditional money, so a need above 1,050 starts to use the reserve.
 */
const house: Row[] = [
  ['cash', 100],
  ['taxable', 100, 100],
  ['traditional', 1_000],
];
/**
 * For a need of 300, traditional money gives 40, cash 100 and Roth the last 160. The other 460 of
 * traditional money would follow only after Roth.
 */
const bracketTargeted = { mode: 'bracketTargeted', traditionalCap: 40 } as const;

// Each row holds a title, the need, the accounts, changed sources, the amounts given by account
// id, and other expected figures. Of the vested shares, 50 out of 100 are sold with a basis of 40
// percent, which makes a gain of 30.
test.each<[string, number, Row[], Partial<WithdrawalSources>, Record<string, number>, object]>([
  [
    'in turn',
    350,
    [
      ['cash', 100],
      ['taxable', 200, 100],
      ['traditional', 500],
      ['roth', 300],
    ],
    {},
    { cash0: 100, taxable1: 200, traditional2: 50 },
    { realizedGains: 100 },
  ],
  [
    'by what they hold',
    100,
    [
      ['cash', 100],
      ['taxable', 300, 300],
      ['traditional', 600],
      ['hsa', 900],
    ],
    { strategy: { mode: 'proportional' } },
    { cash0: 10, taxable1: 30, traditional2: 60 },
    {},
  ],
  [
    'by what they hold, and then the HSA',
    110,
    [
      ['cash', 100],
      ['hsa', 900],
    ],
    { strategy: { mode: 'proportional' } },
    { cash0: 100, hsa1: 10 },
    {},
  ],
  [
    'up to the top of a bracket',
    300,
    [
      ['cash', 100],
      ['traditional', 500],
      ['roth', 200],
    ],
    { strategy: bracketTargeted },
    { cash0: 100, traditional1: 40, roth2: 160 },
    {},
  ],
  [
    'but for a reserve',
    200,
    house,
    { liquidReservePlanDollars: 150 },
    { cash0: 50, traditional2: 150 },
    { reserveUsed: 0 },
  ],
  [
    'and a reserve in the end',
    1_200,
    house,
    { liquidReservePlanDollars: 150 },
    { cash0: 100, taxable1: 100, traditional2: 1_000 },
    { reserveUsed: 150 },
  ],
  [
    'all they have',
    500,
    [
      ['cash', 100],
      ['hsa', 50],
    ],
    {},
    { cash0: 100, hsa1: 50 },
    { shortfall: 350 },
  ],
  [
    'shares that have vested',
    50,
    [
      ['equityComp', 100, 40],
      ['equityComp', 100, 40, { vestingMode: 'cliff', vestDate: '2031-01-01' }],
    ],
    {},
    { equityComp0: 50 },
    { realizedGains: 30 },
  ],
  ['not what rounding left', 0.004, house, {}, {}, { shortfall: 0.004 }],
])('accounts give %s', (_, need, rows, changes, given, expected) => {
  const { byAccountId, ...others } = plan(need, rows, changes);
  // The comparison is exact, so an account that gives nothing must be absent rather than zero.
  expect(Object.fromEntries(byAccountId)).toEqual(given);
  // A row that names no shortfall thereby expects none.
  expect(others).toMatchObject({ shortfall: 0, ...expected });
  const total = Object.values(given).reduce((sum, amount) => sum + amount, 0);
  expect(others.byCategory.total).toBe(total);
});

test('a taxable account that gives nothing still tells of its sale', () => {
  const { taxableSales, byCategory } = plan(50, [
    ['equityComp', 100],
    ['taxable', 100, 40],
  ]);
  // Taxable accounts come before employer shares, so this one pays all 50. Half of it is sold, and
  // half of its basis of 40 stays.
  expect(taxableSales.get('taxable1')).toMatchObject({ saleProceeds: 50, remainingCostBasis: 20 });
  expect(byCategory.taxable).toBe(50);
});

test('an account that gives its reserve last gives no more than it holds', () => {
  // 507.56 - 138.59 + 138.59 is more than 507.56 for a computer.
  const { byAccountId } = plan(1_000, [['cash', 507.56]], { liquidReservePlanDollars: 138.59 });
  // Cash pays twice here, first without its reserve and then with it. `toBe` allows no rounding
  // error, so the sum has to be capped at the balance.
  expect(byAccountId.get('cash0')).toBe(507.56);
});
