/*
 * Checks how the cost of TIPS ladders is taken from one account of the sample plan: the gain
 * realized, the order in which ladders share the balance, the tolerance for small shortfalls and
 * the cases in which nothing is bought. Costs are given in dollars of the purchase year and
 * converted to real ones by the helper.
 */
import { expect, test } from 'vitest';
import type { TipsLadderState } from '../../../income/bondLadderIncome.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import { samplePlan } from '../../../model/testing/samplePlan.ts';
import {
  TIPS_LADDER_PURCHASE_SHORTFALL_WARNING,
  tipsLadderPurchaseFunding,
} from './bondLadderPurchase.ts';

const accounts = samplePlan().accounts.filter(
  (account): account is BalanceAccount => 'balance' in account && account.type !== 'debt',
);

/** Pays for ladders out of one account of the sample plan, one after the other. */
function buy(
  fundingAccountId: string,
  [balance, costBasis]: readonly [number, number],
  costs: readonly number[],
  year = 2029,
) {
  // Dividing by the same 1.25 that is passed as the inflation factor makes the computed cost equal
  // the one the test names: 50,000 is 40,000 real.
  return tipsLadderPurchaseFunding({
    ladderStates: costs.map(
      (cost, index): TipsLadderState => ({
        id: `ladder-${index}`,
        anchorYear: 2029,
        rungs: [],
        scale: 1,
        purchase: { year: 2029, fundingAccountId },
        costReal: cost / 1.25,
      }),
    ),
    balances: accounts.map((account) =>
      account.id === fundingAccountId
        ? { account, balance, costBasis }
        : { account, balance: 0, costBasis: 0 },
    ),
    year,
    inflFactor: 1.25,
  });
}

// A quarter of the balance is gain, (200,000 − 150,000) / 200,000, so paying 50,000 realizes
// 12,500 and takes 37,500 off the basis.
test('a ladder bought from a brokerage account realizes its share of the gain', () => {
  expect(buy('brokerage', [200_000, 150_000], [50_000])).toEqual([
    {
      ladderIndex: 0,
      kind: 'purchase',
      fundingIndex: 1,
      scale: null,
      warning: null,
      funded: 50_000,
      capitalGainOrLoss: 12_500,
      closingBalance: 150_000,
      closingCostBasis: 112_500,
      record: {
        fundingAccountId: 'brokerage',
        ladderId: 'ladder-0',
        funded: 50_000,
        capitalGainOrLoss: 12_500,
      },
      debit: { accountId: 'brokerage', amountPlanDollars: 50_000 },
    },
  ]);
});

// The second ladder finds 60,000 for a cost of 80,000 and is scaled to 0.75. The third finds
// nothing, so its scale is 0 and there is no debit.
test('a second ladder of the year finds what the first left, and is cut to it', () => {
  expect(buy('savings', [100_000, 0], [40_000, 80_000, 10_000])).toMatchObject([
    { funded: 40_000, scale: null, closingBalance: 60_000, capitalGainOrLoss: 0 },
    { funded: 60_000, scale: 0.75, warning: TIPS_LADDER_PURCHASE_SHORTFALL_WARNING },
    { funded: 0, scale: 0, debit: null },
  ]);
});

// The account lacks 0.004 dollars, which is within the tolerance, so the ladder counts as whole.
test('half a cent is not short', () => {
  expect(buy('savings', [79_999.996, 0], [80_000])).toMatchObject([{ scale: null, warning: null }]);
});

test('shares can be spent once they are vested, and never show a loss', () => {
  expect(buy('shares', [100_000, 80_000], [50_000])).toMatchObject([
    { capitalGainOrLoss: expect.closeTo(10_000, 9), closingCostBasis: 40_000 },
  ]);
  // The shares are worth less than their basis. The loss is not reported, and the basis falls by
  // the full 50,000 paid.
  expect(buy('shares', [100_000, 130_000], [50_000])).toMatchObject([
    { capitalGainOrLoss: 0, closingCostBasis: 80_000 },
  ]);
});

test.each([
  ['in another year', 'savings', 2030],
  ['from an account that is not there', 'gone', 2029],
])('nothing is bought %s', (_, fundingAccountId, year) => {
  expect(buy(fundingAccountId, [100_000, 0], [50_000], year)).toEqual([
    { ladderIndex: 0, kind: 'none' },
  ]);
});
